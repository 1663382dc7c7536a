/*
 * Lets the user search, fold, tick and preview the models on the server, and passes the ticked
 * ones on to be opened, deleted or reset. The list from the props stays as it is: statuses changed
 * here are laid over it, the search and the box for deleted models narrow it, and the resulting
 * groups go to `CloudModelList`. Ticks are ids in the order of ticking, and both the opening and
 * the questions about deletion get them in that order.
 */
import { useDeferredValue, useMemo, useState } from 'react';
import type { CloudModelSummary } from '@/account/client/cloudModels';
import { EventBus } from '@/core/bus/EventBus';
import { useAppSelector } from '@/core/state/store';
import { Alert, Button, Checkbox, Dialog, Input, Tag } from '@/ui/kit';
import type { WindowProps } from '@/workspace/commands/openWindow';
import { CloudModelDetails } from './CloudModelDetails';
import { CloudModelList } from './CloudModelList';
import { CloudModelPreview } from './CloudModelPreview';
import { DELETED, firstViews, type GroupView, groupCloudModels } from './cloudModelGroups';
import { StatusQuestions } from './StatusQuestions';
import { useStatusChanges } from './useStatusChanges';

interface Props extends WindowProps {
  /** The user's models on the server; a new list for each opening. */
  models: CloudModelSummary[];
}

/** Lists the user's models on the server, to open them, to look at them, and to withdraw them. */
export default function CloudModelOpenDialog({ isOpen, models: listed, onClose }: Props) {
  // The list that the views and ticks were last fitted to. It starts undefined, so the first
  // render is treated like a new list.
  const [shown, setShown] = useState<CloudModelSummary[]>();
  const [views, setViews] = useState(new Map<string, GroupView>());
  const [selected, setSelected] = useState<string[]>([]);
  const [text, setText] = useState('');
  const [hasDeleted, setHasDeleted] = useState(false);
  const [detailed, setDetailed] = useState<CloudModelSummary>();
  const [previewed, setPreviewed] = useState<CloudModelSummary>();
  // Gives the hook a way to empty the selection, so that ticks do not outlive the change they were
  // made for.
  const changes = useStatusChanges(() => setSelected([]));
  const { favMdlrmdlCn, favProjectCn } = useAppSelector((state) => state.auth.user);
  // Memoized because `groups` depends on this object and would otherwise be built anew at every
  // render.
  const favorites = useMemo(
    () => ({
      models: new Set(favMdlrmdlCn.map(({ mdlrmdlId }) => mdlrmdlId)),
      projects: new Set(favProjectCn.map(({ projectNm }) => projectNm)),
    }),
    [favMdlrmdlCn, favProjectCn],
  );
  // State is set during the render and not in an effect: React renders again at once, so old views
  // and ticks are not shown with the new list. `setShown` ends the repetition, as the condition is
  // false the next time. The lists are compared by identity, so a caller that passed a new array
  // at each render would undo the user's folding each time.
  if (shown !== listed) {
    setShown(listed);
    setViews(firstViews(listed, favorites));
    // A tick survives a new list if its model is still in it.
    setSelected(selected.filter((id) => listed.some(({ mdlrmdlId }) => mdlrmdlId === id)));
    changes.forget();
  }

  const { statuses } = changes;
  // A status changed in this dialog wins over the listed one; a model without an entry in
  // `statuses` keeps its own.
  const models = useMemo(
    () =>
      listed.map((model) => ({ ...model, mdlrmdlScd: statuses.get(model.mdlrmdlId) ?? model.mdlrmdlScd })),
    [listed, statuses],
  );
  // The field shows `text` at once, while the grouping follows with the deferred value, so typing
  // does not wait for a long list.
  const searched = useDeferredValue(text);
  const groups = useMemo(
    () => groupCloudModels(models, { text: searched, hasDeleted }, favorites),
    [models, searched, hasDeleted, favorites],
  );
  // Includes the models of folded groups, since folding is applied later, in `CloudModelList`.
  const count = groups.reduce((sum, group) => sum + group.models.length, 0);
  // Walks `selected` to keep the order of ticking; an id without a model gives an empty array,
  // which `flatMap` drops. It looks in `models` and not in `groups`, so a ticked model that the
  // search hides is still among the chosen.
  const chosen = selected.flatMap((id) => models.find(({ mdlrmdlId }) => mdlrmdlId === id) ?? []);
  // Makes the map from the groups now listed. A project that the search hides loses its entry and
  // is folded when it comes back.
  const showAll = (view: GroupView) => setViews(new Map(groups.map(({ project }) => [project, view])));

  // Puts away the preview, but leaves the ticks and the search text.
  const close = () => {
    setPreviewed(undefined);
    onClose();
  };
  // `setSelected` does not alter the `selected` of this render, so the event still carries the ids
  // after the ticks are cleared.
  const open = () => {
    close();
    setSelected([]);
    EventBus.emit('MODEL-OPEN', selected);
  };

  // The preview has the model's id as its key, so another model mounts a new one that starts with
  // the spinner and not with the last picture. A failure notice can be closed by hand, a success
  // notice has no close handler. Deleting may be pressed with nothing ticked and is then answered
  // by a notice, while resetting needs exactly one ticked model, and that one deleted.
  return (
    <Dialog isOpen={isOpen} width={1100} className="dialog-wide" onClose={close} onRequestClose={close}>
      <header className="flex items-center gap-2">
        <h4>클라우드 모델 열기</h4>
        <Tag>{count}개 모델</Tag>
      </header>
      <p className="mt-0.5 text-xs text-quiet">저장된 모델을 선택하여 불러옵니다</p>
      <div className="mt-4 mb-3 flex items-center gap-2">
        <Input
          size="sm"
          className="max-w-md"
          value={text}
          aria-label="모델 검색"
          placeholder="모델명, 설명 또는 프로젝트명으로 검색"
          onChange={(event) => setText(event.target.value)}
        />
        <Button size="sm" onClick={() => showAll('collapsed')}>
          모두 접기
        </Button>
        <Button size="sm" onClick={() => showAll('expanded')}>
          모두 펼치기
        </Button>
        <Checkbox className="ms-auto shrink-0" checked={hasDeleted} onChange={setHasDeleted}>
          삭제된 모델 표시
        </Checkbox>
      </div>
      <div className="flex h-[min(400px,50vh)] gap-4">
        <CloudModelList
          groups={groups}
          views={views}
          favorites={favorites}
          selected={selected}
          previewed={previewed?.mdlrmdlId}
          onView={(project, view) => setViews(new Map(views).set(project, view))}
          onSelect={setSelected}
          onPreview={(model) => setPreviewed(model.mdlrmdlId === previewed?.mdlrmdlId ? undefined : model)}
          onDetails={setDetailed}
        />
        {previewed && (
          <CloudModelPreview
            key={previewed.mdlrmdlId}
            model={previewed}
            onClose={() => setPreviewed(undefined)}
          />
        )}
      </div>
      <div className="mt-3 flex h-12 items-center" role="status">
        {changes.notice ? (
          <Alert
            type={changes.notice.isFailure ? 'danger' : 'success'}
            showIcon
            className="w-full py-2"
            onClose={changes.notice.isFailure ? changes.closeNotice : undefined}
          >
            {changes.notice.text}
          </Alert>
        ) : (
          <p className="text-quiet">모델을 선택하고 열기 버튼을 클릭하세요</p>
        )}
      </div>
      <div className="dialog-buttons mt-3">
        <Button onClick={close}>닫기</Button>
        <Button variant="twoTone" color="red-700" onClick={() => changes.askToDelete(chosen)}>
          삭제
        </Button>
        <Button
          disabled={chosen.length !== 1 || chosen[0].mdlrmdlScd !== DELETED}
          onClick={() => changes.askToReset(chosen[0])}
        >
          상태초기화
        </Button>
        <Button variant="solid" disabled={selected.length === 0} onClick={open}>
          {selected.length}개 열기
        </Button>
      </div>
      <StatusQuestions changes={changes} />
      <CloudModelDetails model={detailed} onClose={() => setDetailed(undefined)} />
    </Dialog>
  );
}
