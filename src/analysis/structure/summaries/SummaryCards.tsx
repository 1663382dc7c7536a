/*
 * Lists the summaries as folding cards and turns one into an entity of the diagram on request.
 * Only the cards near the visible part are rendered, at positions the virtualizer works out from
 * measured heights. Each card gets its summary with the entity's present name, and the button
 * inside passes that same summary to `buildSummaryEntity`, whose result is added to the model.
 * Which cards are open is kept in the list, not in the cards, so it outlasts their scrolling out
 * of view.
 */
import { useVirtualizer } from '@tanstack/react-virtual';
import { useRef } from 'react';
import { llmLabelOf } from '@/analysis/asking/llmModels';
import { Chip } from '@/analysis/structure/frame/Chip';
import { useEntityNames } from '@/analysis/structure/frame/useEntityNames';
import { useStateFor } from '@/analysis/structure/frame/useStateFor';
import { tellUser } from '@/core/bus/tellUser';
import { activeModel, useAppSelector } from '@/core/state/store';
import { addEntities } from '@/editing/entities';
import { isNamed } from '@/model/records/attributes';
import { findAttrGroup, findNode } from '@/model/records/lookups';
import { isEntity } from '@/model/records/nodes';
import { Button, Fold } from '@/ui/kit';
import { turnId } from '@/ui/table/turnId';
import { buildSummaryEntity } from './buildSummaryEntity';
import { readSummarySettings } from './readSummarySettings';
import type { CoreAttribute, EntitySummaryItem, EntitySummaryResult } from './summarizeEntities';

/** Adds a summary to the diagram as an entity of its own. */
function addSummaryEntity(summary: EntitySummaryItem): void {
  // Read at the time of the click, so that the physical name and the settings are the current
  // ones, not those of the run.
  const { nodes, modelConfig } = activeModel();
  const source = findNode(nodes, summary.entityId);
  // The entity may have been deleted since it was summed up. Its physical name is then undefined,
  // and the builder derives one from the name in the summary.
  const physicalName = source && isEntity(source) ? source.data.physicalName : undefined;
  const made = buildSummaryEntity(summary, physicalName, readSummarySettings(modelConfig));
  // Adding can be refused; the user then reads the reason instead of the counts.
  const answer = addEntities([made.entity]);
  tellUser(
    answer.isDone
      ? `'${made.entity.entityName}' 엔터티가 생성되었습니다. (핵심 ${made.coreCount}개 + 그룹 ${made.groupCount}개 속성)`
      : answer.reason,
  );
}

/**
 * Height in pixels assumed for a card until it has been measured. It fits a closed one; open cards
 * are corrected by `measureElement`.
 */
const FOLDED_HEIGHT = 54;

/** The summaries of all runs, the first one open. */
export function SummaryCards({ result }: { result: EntitySummaryResult & { timestamp: string } }) {
  const { results, usedLLM, modelType, timestamp } = result;
  // The state hangs on `results`, so another list of results starts again with its first card
  // open. `results` must not be empty, since the first item is read without a check: the dialog
  // renders this component only when there is one.
  const [open, setOpen] = useStateFor<ReadonlySet<string>>(results, new Set([results[0].entityId]));
  const names = useEntityNames();
  const scroller = useRef<HTMLDivElement>(null);
  const list = useVirtualizer({
    count: results.length,
    getScrollElement: () => scroller.current,
    estimateSize: () => FOLDED_HEIGHT,
    // Measured heights are kept by entity, not by place. With the index as key, a list whose order
    // changes would give a card the height of its predecessor there. It also means that each
    // entity may appear only once.
    getItemKey: (index) => results[index].entityId,
    overscan: 4,
  });
  return (
    <section>
      <header>
        <h4>개별 엔터티 요약 결과</h4>
        <p className="text-quiet">
          {results.length}개 엔터티 분석 완료 | {usedLLM ? `LLM 모델: ${llmLabelOf(modelType)}` : '로컬 분석'}{' '}
          | {new Date(timestamp).toLocaleString('ko-KR')}
        </p>
      </header>
      <div ref={scroller} className="analysis-cards">
        <div className="relative" style={{ height: list.getTotalSize() }}>
          {list.getVirtualItems().map(({ key, index, start }) => {
            // The name is looked up afresh, so a renamed entity shows its new name; a deleted one
            // keeps the name stored with the summary. The wrapper needs `data-index`, by which the
            // virtualizer knows which item it has measured.
            const summary = results[index];
            return (
              <div
                key={key}
                ref={list.measureElement}
                data-index={index}
                className="absolute inset-x-0 pb-2"
                style={{ top: start }}
              >
                <SummaryCard
                  summary={{ ...summary, entityName: names.get(summary.entityId) ?? summary.entityName }}
                  isOpen={open.has(summary.entityId)}
                  onToggle={() => setOpen(turnId(open, summary.entityId))}
                />
              </div>
            );
          })}
        </div>
      </div>
    </section>
  );
}

interface CardProps {
  summary: EntitySummaryItem;
  isOpen: boolean;
  onToggle: () => void;
}

function SummaryCard({ summary, isOpen, onToggle }: CardProps) {
  // The present attributes of the entity, which may differ from those that were summed up. When
  // the entity has no group any more, the count is left out of the title.
  const group = useAppSelector((state) => findAttrGroup(state.base.common.modelInfo.attrs, summary.entityId));
  const { coreAttributes, groupedAttributes, excludedCount } = summary;
  return (
    <Fold
      isOpen={isOpen}
      onToggle={onToggle}
      title={
        <>
          <span className="truncate" title={summary.entityName}>
            {summary.entityName}
          </span>
          {group && (
            <span className="shrink-0 font-normal text-quiet">
              ({group.items.filter(isNamed).length}개 속성)
            </span>
          )}
        </>
      }
      aside={
        <>
          <Chip tone="blue">핵심 {coreAttributes.length}개</Chip>
          {groupedAttributes.length > 0 && <Chip tone="green">그룹 {groupedAttributes.length}개</Chip>}
          {excludedCount > 0 && <Chip>제외 {excludedCount}개</Chip>}
        </>
      }
    >
      {summary.summaryDescription && <p>{summary.summaryDescription}</p>}
      {summary.businessSummary && (
        <p>
          <strong>비즈니스 목적:</strong> {summary.businessSummary}
        </p>
      )}
      <section>
        <h5>핵심 속성</h5>
        <div className="chip-row">
          {coreAttributes.map((attribute) => (
            <CoreChip key={`${attribute.logicalName} ${attribute.physicalName}`} attribute={attribute} />
          ))}
        </div>
      </section>
      {groupedAttributes.length > 0 && (
        <section>
          <h5>그룹화된 속성</h5>
          <ul>
            {groupedAttributes.map(({ groupName, originalAttributes, description }) => (
              <li key={groupName}>
                <strong>{groupName}</strong> ({originalAttributes.join(', ')})
                {description && <span className="text-quiet"> - {description}</span>}
              </li>
            ))}
          </ul>
        </section>
      )}
      {summary.isLocalAnalysis && (
        <p className="text-xs text-quiet">* 로컬 분석 결과 (LLM 응답 파싱 실패 또는 LLM 미사용)</p>
      )}
      <Button size="xs" className="self-start" onClick={() => addSummaryEntity(summary)}>
        복제본 생성
      </Button>
    </Fold>
  );
}

function CoreChip({ attribute }: { attribute: CoreAttribute }) {
  const { isPrimaryKey, isForeignKey, logicalName, reason, importance, dataType } = attribute;
  // Both marks can apply: a key that came from a parent reads "PK FK 회사번호". The colour can show
  // only one of them, and there the primary key wins.
  const mark = (isPrimaryKey ? 'PK ' : '') + (isForeignKey ? 'FK ' : '');
  return (
    <Chip
      tone={isPrimaryKey ? 'amber' : isForeignKey ? 'purple' : 'gray'}
      title={`${reason || importance} | ${dataType}`}
    >
      {mark + logicalName}
    </Chip>
  );
}
