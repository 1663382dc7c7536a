/*
 * Lets the user pick a workbook, has a worker read it under the selected layout, and opens the
 * models that stay ticked. Choosing a file or another layout both lead to analyse, which ends the
 * reading before it, clears the result and the ticks, and fills them again when the worker
 * answers. The file, its result and the ticked positions belong together: a new reading replaces
 * the result and the ticks in step. Only the import button records the file as recent and hands
 * models to the editor.
 */
import { useEffect, useId, useRef, useState } from 'react';
import { pickFile } from '@/core/host/pickFile';
import { recentWorkbooks } from '@/core/storage/recentWorkbooks';
import { logError } from '@/core/support/logging';
import { messageFor, UserError } from '@/core/support/UserError';
import { openModels } from '@/editing/models';
import { baseNameOf } from '@/exchange/json/parseModelFile';
import { type ExcelFormat, MAX_WORKBOOK_BYTES } from '@/exchange/spreadsheet/sheets';
import { inWorker } from '@/exchange/worker/inWorker';
import { isEntity } from '@/model/records/nodes';
import { Button, Checkbox, Dialog, FormItem, Input, Radio, Spinner } from '@/ui/kit';
import type { WindowProps } from '@/workspace/commands/openWindow';
import { RecentWorkbooks } from './RecentWorkbooks';
import { WorkbookReport, type WorkbookResult } from './WorkbookReport';

type Layout = ExcelFormat | 'auto';

/**
 * The hints are shown under each choice. 'auto' exists only in this dialog: analyse turns it into
 * undefined before the worker is called.
 */
const LAYOUTS: [Layout, name: string, hint: string][] = [
  ['auto', '자동 감지', '시트 구조를 분석하여 자동으로 형식 판별 (권장)'],
  ['table-definition', '테이블 정의서 형식', '모델 개요, 테이블 목록, 컬럼 목록, 관계 목록 시트'],
  ['standard', '백업 형식', 'Model, Nodes, Attrs, Edges 시트 구조'],
];

/** The file chosen last. Its content is kept, since the file may change or go before another layout is tried. */
interface Source {
  file: File;
  content: Promise<Blob>;
}

/**
 * The size is checked before the content is loaded into memory; a file of exactly the limit still
 * passes. Since the function is async, the error comes as a rejected promise, which analyse awaits
 * and turns into a failure message.
 */
async function contentOf(file: File): Promise<Blob> {
  if (file.size > MAX_WORKBOOK_BYTES)
    throw new UserError('파일이 너무 큽니다. 10MB 이하의 파일만 가능합니다.');
  return new Blob([await file.arrayBuffer()]);
}

/** Takes models out of a workbook: what is in it is read once, and shown before any of it is opened. */
export default function ExcelImportDialog({ isOpen, onClose }: WindowProps) {
  const nameId = useId();
  const [source, setSource] = useState<Source>();
  const [layout, setLayout] = useState<Layout>('auto');
  const [result, setResult] = useState<WorkbookResult>();
  // Holds positions in result.models, not model keys, so it has no meaning once another result is
  // shown.
  const [chosen, setChosen] = useState<ReadonlySet<number>>(new Set());
  // Kept in a ref because replacing the controller must not cause a render, and the cleanup below
  // has to reach the latest one.
  const reading = useRef(new AbortController());
  // Derived rather than stored: a file without a result is being read. This holds because analyse
  // clears the result at its start, and drops the source when reading fails.
  const isReading = !!source && !result;
  const models = result?.models ?? [];
  useEffect(() => {
    // The cleanup runs when the dialog closes or unmounts, so a reading still under way ends with
    // it.
    if (isOpen) return () => reading.current.abort();
  }, [isOpen]);

  /** Only the file and the layout chosen last count: reading any other ends. */
  const analyse = async ({ content }: Source, nextLayout: Layout) => {
    reading.current.abort();
    reading.current = new AbortController();
    // Held locally, since by the time the await below settles the ref may already contain the
    // controller of a later reading.
    const { signal } = reading.current;
    setResult(undefined);
    setChosen(new Set());
    let next: WorkbookResult;
    try {
      const format = nextLayout === 'auto' ? undefined : nextLayout;
      // The content is awaited inside the try block, so that a file too large or unreadable is
      // reported like a failure in the worker.
      next = await inWorker('readModels', [await content, format], signal);
    } catch (error) {
      // An aborted reading is no failure to tell of. It must not touch the state either, which may
      // belong to the reading that replaced it.
      if (signal.aborted) return;
      logError('[ExcelImport]', error);
      next = { failure: messageFor(error, '파일 읽기 실패') };
    }
    // Without a source the name leaves the input, and a change of layout starts no new reading of
    // the failed file.
    if (next.failure) setSource(undefined);
    setResult(next);
    // Every model starts ticked: three models give the positions 0, 1 and 2. A failure has no
    // models, and a Set made from undefined is empty.
    setChosen(new Set(next.models?.keys()));
  };

  const chooseFile = async () => {
    const picked = await pickFile('.xlsx,.xls');
    // Without a picked file the former source, result and ticks stay as they are.
    if (!picked) return;
    // Loading starts here and isn't awaited. The promise itself is stored, so each later layout
    // reuses the same content.
    const next = { file: picked, content: contentOf(picked) };
    setSource(next);
    await analyse(next, layout);
  };

  const chooseLayout = (next: Layout) => {
    setLayout(next);
    // The new layout is passed along, because the state variable keeps its old value until the
    // next render. Before a file is chosen only the setting changes.
    if (source) void analyse(source, next);
  };

  const toggle = (position: number, isChosen: boolean) => {
    // A copy, since React skips the update when it is given the same Set again.
    const next = new Set(chosen);
    if (isChosen) next.add(position);
    else next.delete(position);
    setChosen(next);
  };

  // Filtering by position opens the ticked models in the order of the workbook, not in the order
  // of ticking.
  const importChosen = () => {
    if (!source) return;
    const { file } = source;
    recentWorkbooks.add(file);
    openModels(
      models.filter((_, position) => chosen.has(position)),
      {
        openMethod: '엑셀가져오기',
        isCounted: true,
        // Several models don't keep the name of their file: each would be saved over the one before.
        sourceFileName: models.length === 1 ? baseNameOf(file.name).replace(/^데이터모델_/, '') : undefined,
      },
    );
    onClose();
  };

  return (
    <Dialog isOpen={isOpen} width={800} onClose={onClose} onRequestClose={onClose}>
      <h4>엑셀 파일 가져오기</h4>
      <div className="mt-4 flex h-[520px] max-h-[65vh] gap-5">
        <div className="-m-1 flex w-[45%] flex-col gap-4 overflow-y-auto p-1">
          <FormItem label="파일 선택" htmlFor={nameId} className="mb-0">
            <div className="flex gap-2">
              <Input id={nameId} readOnly value={source?.file.name} placeholder="파일을 선택하세요" />
              <Button className="shrink-0" onClick={() => void chooseFile()}>
                선택
              </Button>
            </div>
            <p className="mt-1 text-xs text-quiet">.xlsx 또는 .xls 파일을 선택하세요.</p>
          </FormItem>
          {isReading && <Busy>파일 검증 중...</Busy>}
          {result && <WorkbookReport result={result} />}
          <RecentWorkbooks onChoose={() => void chooseFile()} />
          <fieldset>
            <legend className="mb-1.5 font-bold">가져오기 형식</legend>
            <Radio.Group vertical value={layout} onChange={chooseLayout}>
              {LAYOUTS.map(([value, name, hint]) => (
                <Radio key={value} value={value}>
                  {name}
                  <span className="block text-xs text-quiet">{hint}</span>
                </Radio>
              ))}
            </Radio.Group>
          </fieldset>
        </div>
        <div className="flex min-w-0 flex-1 flex-col rounded-md border border-gray-200 dark:border-gray-600">
          {models.length > 0 ? (
            <>
              <Checkbox
                className="border-b border-gray-200 px-3 py-2 dark:border-gray-600"
                checked={chosen.size === models.length}
                indeterminate={chosen.size > 0}
                onChange={(isChosen) => setChosen(new Set(isChosen ? models.keys() : []))}
              >
                전체 선택 ({models.length}개)
              </Checkbox>
              <div className="min-h-0 flex-1 space-y-2 overflow-y-auto px-3 py-2">
                {models.map(({ key, modelName, modelDescription, nodes }, position) => (
                  <Checkbox
                    key={key}
                    className="flex"
                    checked={chosen.has(position)}
                    onChange={(isChosen) => toggle(position, isChosen)}
                  >
                    {modelName}
                    <span className="ms-1.5 text-quiet">({nodes.filter(isEntity).length}개 엔터티)</span>
                    {modelDescription && <span className="block text-xs text-quiet">{modelDescription}</span>}
                  </Checkbox>
                ))}
              </div>
            </>
          ) : (
            <div className="m-auto text-quiet">
              {isReading ? <Busy>파일을 분석하는 중...</Busy> : '파일을 선택하면 모델 목록이 표시됩니다.'}
            </div>
          )}
        </div>
      </div>
      <div className="dialog-buttons">
        <Button onClick={onClose}>취소</Button>
        <Button variant="solid" disabled={chosen.size === 0} onClick={importChosen}>
          가져오기 ({chosen.size}개)
        </Button>
      </div>
    </Dialog>
  );
}

/**
 * The status role lets screen readers announce the text without moving the focus.
 */
const Busy = ({ children }: { children: string }) => (
  <p role="status" className="flex items-center gap-2">
    <Spinner />
    {children}
  </p>
);
