/*
 * Answers the assistant's calls to find, delete and restore attributes that share a name within an
 * entity. The steps depend on each other: a search leaves its results in `lastSearch`, a deletion
 * works from them and leaves the earlier model in `backup`, and a restore reads that. Both
 * variables belong to the module and outlive a call, until the user changes. What goes and what
 * comes back is worked out in pure functions; here it is written to the model as named steps and
 * put into words.
 */
import { activeModel, findModel } from '@/core/state/store';
import { forgetBetweenUsers } from '@/core/storage/forgetUser';
import { changeItems } from '@/editing/attributes';
import { editModel, inOneStep, inStepNamed } from '@/editing/editModel';
import { openModels, showModel } from '@/editing/models';
import { findNode } from '@/model/records/lookups';
import type { ModelRecord } from '@/model/records/model';
import { textOf } from '@/model/records/names';
import {
  type DuplicateAttributeResult,
  type DuplicateSearchOptions,
  findDuplicateAttributes,
  type Removal,
  removeDuplicates,
  withReturned,
} from './duplicates';
import { asTable } from './resultCsv';
import { failure, joinLines, type ToolTable } from './tool';

/**
 * Limits what the messages list: entities after a search, attributes after a deletion. The data of
 * an answer holds them all.
 */
const LISTED = 10;

/**
 * Counts groups, not attributes: three attributes called 이름 are one group. An attribute may stand
 * in a logical and a physical group at once.
 */
const countGroups = (results: DuplicateAttributeResult[], kind: 'logicalDuplicates' | 'physicalDuplicates') =>
  results.reduce((sum, result) => sum + result[kind].length, 0);

/** The groups of one entity that share a kind of name. */
const describeGroups = (title: string, groups: DuplicateAttributeResult['logicalDuplicates']): string[] =>
  groups.length === 0
    ? []
    : [
        `   ${title}:`,
        ...groups.flatMap(({ duplicateName, count, attributes }) => [
          `      - "${duplicateName}" (${count}개)`,
          ...attributes.map(
            (item) =>
              `         ${item.isIdentifier ? '🔑' : '  '} ${item.attributeName} → ${item.physicalName}`,
          ),
        ]),
      ];

function describeDuplicates(results: DuplicateAttributeResult[]): string {
  // Zero or negative when everything fits. With 12 entities 10 are listed and 2 are left for the
  // remark about the CSV.
  const more = results.length - LISTED;
  const found = joinLines(
    '⚠️ **중복 속성명 검색 결과**',
    `- 중복이 발견된 엔터티: ${results.length}개`,
    `- 논리명 중복: ${countGroups(results, 'logicalDuplicates')}건, 물리명 중복: ${countGroups(results, 'physicalDuplicates')}건`,
    ...(more > 0 ? ['', `📋 *상위 ${LISTED}개만 표시 (전체 ${results.length}개는 CSV 다운로드)*`] : []),
    '',
    ...results
      .slice(0, LISTED)
      .flatMap(({ entityName, physicalName, logicalDuplicates, physicalDuplicates }, i) => [
        `**${i + 1}. ${entityName}** (${physicalName})`,
        ...describeGroups('📝 논리명 중복', logicalDuplicates),
        ...describeGroups('💾 물리명 중복', physicalDuplicates),
      ]),
  );
  const rest = more > 0 ? `\n... 외 ${more}개 엔터티 (CSV 다운로드로 전체 확인)` : '';
  const question = [
    '---',
    '💡 **위 중복 속성을 삭제하시겠습니까?**',
    '"진행", "삭제해줘", "네" 라고 말씀하시면 중복 속성을 삭제합니다.',
    '(첫 번째 속성은 유지하고 나머지 중복 속성만 삭제됩니다)',
  ];
  return `${found}${rest}\n\n${question.join('\n')}`;
}

/** What the last search found, and in which model: the deletion works from what the user was shown. */
let lastSearch: { modelKey: string; results: DuplicateAttributeResult[] } | undefined;
interface Backup {
  /**
   * In ISO form. It is shown to the user and also identifies the deletion, since a restore can be
   * asked for by this value.
   */
  timestamp: string;
  /** The model as it was before the last deletion. Records never change in place, so no copy is needed. */
  model: ModelRecord;
  /** The attributes that the deletion took. */
  gone: ReadonlySet<string>;
}
/**
 * There is only one, for all models together; the next deletion that takes something replaces it.
 */
let backup: Backup | undefined;

// Both have to go when the user changes, or the next one could delete from a search, or reopen a
// model, that belonged to somebody else.
forgetBetweenUsers('duplicate attributes', () => {
  lastSearch = undefined;
  backup = undefined;
});

/**
 * `timestamp` is left out when no backup belongs to the model, and the line about the backup goes
 * with it.
 */
function describeRemoval({ deletionLog, kept }: Removal, timestamp?: string): string {
  const more = deletionLog.length - LISTED;
  return joinLines(
    '✅ **중복 속성 삭제 완료**',
    `- 삭제된 속성: ${deletionLog.length}개`,
    kept.length > 0 && `- 관계선이나 식별에 필요하여 남긴 속성: ${kept.join(', ')}`,
    !!timestamp && `- 백업 저장: ${timestamp}`,
    '',
    deletionLog.length > 0 && '**삭제 내역:**',
    ...deletionLog
      .slice(0, LISTED)
      .map(({ entity, attribute, reason }, i) => `${i + 1}. ${entity}.${attribute} - ${reason}`),
    more > 0 && `... 외 ${more}개`,
  );
}

/**
 * Gives the entities back what the deletion took, in one step; whatever else has changed since stays. A model that was
 * closed in the meantime is opened again, as it was. Answers with the number of attributes that came back.
 */
function restore(taken: Backup): number {
  const { model, gone } = taken;
  // The user may have closed the model since. The backup then serves as the whole model and so
  // holds all of `gone`.
  if (!findModel(model.key)) {
    const [opened] = openModels([model], { openMethod: model.openMethod, isInNoFile: true });
    if (!opened) return 0;
    // From now on the backup refers to the record that was opened, so a later restore looks for
    // the key that this one bears.
    taken.model = opened;
    return gone.size;
  }
  // Has to come before activeModel() is read, because the lines below compare with the active
  // model and edit it.
  showModel(model.key);
  const { nodes } = activeModel();
  const groups = new Map(activeModel().attrs.map((group) => [group.entityId, group.items]));
  const returned = model.attrs.flatMap(({ entityId, items: before }) => {
    const items = groups.get(entityId) ?? [];
    // An entity deleted since gets nothing back. withReturned hands back the same array when it
    // has nothing to add, so the identity check on the next line drops untouched entities.
    const next = findNode(nodes, entityId) ? withReturned(items, before, gone) : items;
    return next === items ? [] : [{ entityId, next, count: next.length - items.length }];
  });
  // An identifier that comes back may have keys to make.
  const [withKeys, others] = [true, false].map((isWanted) =>
    returned.filter(({ next }) => next.some((item) => gone.has(item.id) && item.isIdentifier) === isWanted),
  );
  // Entities that get back no identifier need no work beyond their own items and are written
  // together in one edit.
  const plain = new Map(others.map(({ entityId, next }) => [entityId, next]));
  const bringBack = () => {
    // Without this check, an edit that changes nothing would run whenever only identifiers come
    // back.
    if (plain.size > 0) {
      editModel(({ attrs }) => ({
        attrs: attrs.map((group) => ({ ...group, items: plain.get(group.entityId) ?? group.items })),
      }));
    }
    // Goes through changeItems instead of a plain edit so that keys in other entities can follow,
    // for instance along lines drawn since the deletion.
    for (const { entityId, next } of withKeys) changeItems(entityId, () => next);
  };
  // inOneStep joins the edit above and each changeItems, so that one undo reverses the whole
  // restore under this name.
  inStepNamed('중복 속성 삭제 취소', () => inOneStep(bringBack));
  return returned.reduce((sum, { count }) => sum + count, 0);
}

/** Tools that clean up attributes which are there twice. */
export const duplicateTools: ToolTable = {
  find_duplicate_attributes: {
    changes: false,
    run(input, model) {
      // Both checks are on unless the input is exactly false; a missing value leaves them on.
      const options: DuplicateSearchOptions = {
        checkPhysicalName: input.checkPhysicalName !== false,
        checkLogicalName: input.checkLogicalName !== false,
        entityName: textOf(input.entityName),
      };
      const results = findDuplicateAttributes(model, options);
      // Remembered even when nothing was found, so that a later deletion answers with 0 instead of
      // asking for a search. A search for one entity also limits the next deletion to that entity.
      lastSearch = { modelKey: model.key, results };
      const data = { results, ...asTable('duplicate_attributes', model, results) };
      if (results.length > 0) return { success: true, message: describeDuplicates(results), data };
      const range = options.entityName ? `검사 대상: ${options.entityName}` : '전체 모델 검사';
      return { success: true, message: `✅ 중복된 속성명이 없습니다. (${range})`, data };
    },
  },

  delete_duplicate_attributes: {
    changes: [],
    run({ confirm }, model) {
      // Only the boolean true counts; the text 'true' is refused, as is a missing value.
      if (confirm !== true) {
        return failure('⚠️ 삭제를 실행하려면 confirm 파라미터를 true로 설정해야 합니다.');
      }
      // Refuses when there was no search as well as when it was made in another model. Entity and
      // attribute ids can be the same in a copy, so the key has to decide.
      if (lastSearch?.modelKey !== model.key) {
        return failure(
          '❌ 저장된 중복 검색 결과가 없습니다. 먼저 find_duplicate_attributes 도구를 실행하세요.',
        );
      }
      // Works on the model as it is now: attributes that were deleted or renamed after the search
      // are passed over.
      const removal = removeDuplicates(model, lastSearch.results);
      const { deletionLog, attrs, gone } = removal;
      // Where nothing is left to delete, the way back to before the last deletion stays.
      if (deletionLog.length > 0) {
        // `model` is the record from before the edit on the next line, so it still has everything
        // that is about to go.
        backup = { timestamp: new Date().toISOString(), model, gone };
        inStepNamed('중복 속성 삭제', () => editModel(() => ({ attrs })));
      }
      // Offers the way back only if the backup is of this model. It may stem from an earlier
      // deletion when this one took nothing.
      const timestamp = backup?.model.key === model.key ? backup.timestamp : undefined;
      return {
        success: true,
        message: describeRemoval(removal, timestamp),
        data: { deletedCount: deletionLog.length, deletionLog, backupTimestamp: timestamp },
        actionButton: timestamp
          ? {
              type: 'restore',
              label: '🔄 삭제 취소 (복원)',
              action: 'restore_before_delete',
              confirmMessage: '삭제된 속성을 복원하시겠습니까?',
            }
          : undefined,
      };
    },
  },

  restore_before_delete: {
    changes: [],
    /** `backupTimestamp`: the deletion that a button stands below. Without one the last is meant. */
    run({ confirm, backupTimestamp }) {
      if (confirm !== true) {
        return failure('⚠️ 복원을 실행하려면 confirm 파라미터를 true로 설정해야 합니다.');
      }
      if (!backup) return failure('❌ 저장된 백업이 없습니다. 복원할 데이터가 없습니다.');
      // A button below an older answer carries the time of its own deletion. Once another deletion
      // has replaced the backup, it must not restore that one instead.
      if (backupTimestamp && backupTimestamp !== backup.timestamp) {
        return failure('그 뒤에 다른 중복 속성을 삭제하여 이 삭제는 더 이상 복원할 수 없습니다.');
      }
      // The backup is kept afterwards. Restoring again while the model is open and everything is
      // back gives a count of 0.
      const count = restore(backup);
      // If the deletion took 3 attributes and the entity of one is gone by now, 2 come back and 1
      // is reported here.
      const others = backup.gone.size - count;
      const message = [
        '✅ **모델 복원 완료**',
        `- 복원 시점: ${backup.timestamp}`,
        `- 복원된 속성: ${count}개`,
        ...(others > 0 ? [`- 이미 있거나 엔터티가 없어 복원하지 않은 속성: ${others}개`] : []),
        '- 백업 데이터를 기반으로 모델이 복원되었습니다.',
        '',
        '💡 *복원이 완료되었습니다. 백업 데이터는 다음 삭제 작업 전까지 유지됩니다.*',
      ].join('\n');
      return { success: true, message, data: { restoredTimestamp: backup.timestamp } };
    },
  },
};
