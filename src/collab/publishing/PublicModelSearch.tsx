/*
 * Lets the user search public models, preview one, tick several and have the server copy them. The
 * whole list comes in through the props, so searching filters it here without a request. The
 * ticked rows, the previewed row and the row with open details are separate states. After copying,
 * a summary is shown, and dismissing it opens the first copy. If the window is gone by then, a
 * notice tells the result instead.
 */
import { useDeferredValue, useEffect, useMemo, useRef, useState } from 'react';
import { copyPublicModels, fetchPublicPreview, type PublicModel } from '@/account/client/publicModels';
import { PreviewPicture } from '@/collab/PreviewPicture';
import { useAnswer } from '@/collab/useAnswer';
import { useRequest } from '@/collab/useRequest';
import { tellUser } from '@/core/bus/tellUser';
import { useAppSelector } from '@/core/state/store';
import { messageFor } from '@/core/support/UserError';
import { Button, Dialog, Input } from '@/ui/kit';
import type { ResultColumn } from '@/ui/table/columns';
import { ResultTable } from '@/ui/table/ResultTable';
import { readCopyResults } from './copyResults';
import { openClone } from './openClone';
import { PublicModelDetails } from './PublicModelDetails';

interface Props {
  models: PublicModel[];
  onClose: () => void;
}

/**
 * Typed as read-only, so the state that starts from it has to be replaced by a new set and can't
 * be changed in place.
 */
const NOTHING: ReadonlySet<string> = new Set();

export function PublicModelSearch({ models, onClose }: Props) {
  const userId = useAppSelector((state) => state.auth.user.userId);
  const [text, setText] = useState('');
  const [selected, setSelected] = useState(NOTHING);
  // The ruvenId of the previewed row, not the row itself.
  const [focused, setFocused] = useState<string>();
  const [detailed, setDetailed] = useState<PublicModel>();
  /** What came of copying. Once the user has read it the first copy opens. */
  const [outcome, setOutcome] = useState<ReturnType<typeof readCopyResults>>();
  const [isBusy, run] = useRequest();
  /** Whether the window is still open: the user need not wait for the copies. */
  const isHere = useRef(true);
  // The flag is raised again in the effect, because React's strict mode runs the cleanup once in
  // development and then the effect anew. With the initial value alone it would stay false there.
  useEffect(() => {
    isHere.current = true;
    return () => {
      isHere.current = false;
    };
  }, []);
  const picture = useAnswer(focused, () => fetchPublicPreview(userId, focused ?? ''));
  // Typing stays fluent while the filter lags behind. Lower case is made once here, since the
  // filter lowers the other side: 'ord' finds 'ORDER'. An empty text is contained in every string,
  // so all models show.
  const sought = useDeferredValue(text).toLowerCase();
  const rows = useMemo(
    () =>
      models.filter(({ modelName, modelDc }) =>
        [modelName, modelDc].some((part) => part.toLowerCase().includes(sought)),
      ),
    [models, sought],
  );
  // The empty dependency list is sound only while the cells use nothing but their row and
  // setDetailed, which React keeps the same between renders.
  const columns = useMemo(
    (): ResultColumn<PublicModel>[] => [
      { key: 'name', header: '모델명', width: 28, text: ({ modelName }) => modelName },
      { key: 'description', header: '모델 설명', width: 34, text: ({ modelDc }) => modelDc },
      { key: 'published', header: '공개일시', width: 24, text: ({ openBgngDt }) => openBgngDt },
      {
        key: 'details',
        header: '상세',
        width: '0 0 4.5rem',
        cell: (row) => (
          <Button size="xs" onClick={() => setDetailed(row)}>
            상세
          </Button>
        ),
      },
    ],
    [],
  );

  // Typing a search doesn't touch the ticks, so a ticked model that the filter hides is copied
  // too.
  const copy = () =>
    run(
      async () => {
        const result = readCopyResults(await copyPublicModels(userId, [...selected]));
        const { summary, copies } = result;
        // State set after the window has gone would show nothing, so the result goes out as a
        // notice then, and no copy is opened.
        if (isHere.current) setOutcome(result);
        else if (copies.length === 0) tellUser(summary, 'warning');
        else tellUser(`공개모델 ${copies.length}개를 복제했습니다. 클라우드 열기에 있습니다.`);
      },
      (error) => messageFor(error, '모델 복제 중 알 수 없는 오류가 발생했습니다.'),
    );
  const openFirstCopy = () => {
    // The id is taken before the outcome is cleared, which closes the summary. When nothing was
    // copied there is no id, and the user is back in the search.
    const [first] = outcome?.copies ?? [];
    setOutcome(undefined);
    if (!first) return;
    void run(async () => {
      // Asked after the wait, since the user may have closed the window while the copy was
      // loading. If the copy doesn't open, the window stays for another try.
      if ((await openClone(first)) && isHere.current) onClose();
    }, '공개데이터모델 복제 중 오류가 발생하였습니다.');
  };

  return (
    <>
      <div className="flex h-[min(460px,55vh)] gap-4">
        <section className="flex min-w-0 grow flex-col gap-2">
          <Input
            size="sm"
            value={text}
            aria-label="모델 검색"
            placeholder="모델명 또는 모델 설명으로 검색"
            onChange={(event) => setText(event.target.value)}
          />
          <ResultTable
            label="공개 모델"
            rows={rows}
            columns={columns}
            rowKey={({ ruvenId }) => ruvenId}
            emptyText={models.length > 0 ? '검색 결과가 없습니다.' : '공개된 모델이 없습니다.'}
            ticks={{ ticked: selected, onTick: setSelected }}
            shownKey={focused}
            onShow={({ ruvenId }) => (ruvenId === focused ? void picture.reload() : setFocused(ruvenId))}
          />
          <p className="text-xs text-quiet">선택된 모델: {selected.size}개</p>
        </section>
        <section aria-label="미리보기" className="flex w-80 shrink-0 flex-col gap-2 max-lg:w-56">
          <h6>미리보기</h6>
          <PreviewPicture picture={picture} />
        </section>
      </div>
      <div className="dialog-buttons">
        <Button onClick={onClose}>닫기</Button>
        <Button variant="solid" disabled={selected.size === 0} loading={isBusy} onClick={copy}>
          복제 ({selected.size}개)
        </Button>
      </div>
      <PublicModelDetails model={detailed} onClose={() => setDetailed(undefined)} />
      <Dialog isOpen={!!outcome} width={460} onClose={openFirstCopy} onRequestClose={openFirstCopy}>
        <p className="max-h-80 overflow-y-auto pe-6 break-words whitespace-pre-line">{outcome?.summary}</p>
        <div className="dialog-buttons">
          <Button variant="solid" isDefault onClick={openFirstCopy}>
            확인
          </Button>
        </div>
      </Dialog>
    </>
  );
}
