/*
 * Lets the user set up a PDF of the diagram and then runs the export. One `options` state feeds
 * the grid over the preview, the page count beside it and the pages of the file, so a change of
 * magnification or orientation reaches all three. The picture comes from `useDiagramPicture`,
 * which shares it between preview and file. An export takes that picture, opens it as a drawing,
 * draws the pages as images and lets a worker write the document from them. While a stage of the
 * export is running, the dialog ignores requests to close it.
 */
import { type CSSProperties, type MouseEvent, useId, useState } from 'react';
import { openDrawing } from '@/exchange/picture/drawBeside';
import { drawPages } from '@/exchange/picture/drawPages';
import { loadKoreanFont } from '@/exchange/picture/loadKoreanFont';
import { localTime } from '@/exchange/picture/localTime';
import { pageGrid } from '@/exchange/picture/pdfPages';
import type { PdfOptions } from '@/exchange/picture/writePdf';
import { inWorker } from '@/exchange/worker/inWorker';
import type { ModelRecord } from '@/model/records/model';
import { Checkbox, Dialog, FormItem, followPointer, Input, Radio } from '@/ui/kit';
import { PicturePreview, ScopeChoice } from './PicturePreview';
import { type PicturedModel, type PictureScope, tellTaking, useDiagramPicture } from './useDiagramPicture';
import { ExportButtons, useExport } from './useExport';
import './export.css';

interface Props {
  isOpen: boolean;
  onClose: () => void;
}

/**
 * Used only for the first render. While the component stays mounted, a reopened dialog keeps the
 * last choices, except for the header and the magnification, which are set anew on opening.
 */
const INITIAL: PdfOptions = {
  isSplit: false,
  orientation: 'landscape',
  magnification: 1,
  header: '',
  footer: '',
  hasPageNumbers: true,
  hasTitlePage: false,
  hasEndPage: false,
};

/**
 * Project `판매` and model `주문` give `[판매] 주문`. Without a project the brackets are left out, and an
 * empty model name gives way to the fallback.
 */
const titleOf = ({ projectNm, modelName }: Pick<ModelRecord, 'projectNm' | 'modelName'>, fallback: string) =>
  `${projectNm ? `[${projectNm}] ` : ''}${modelName || fallback}`;

/** Writes the heading anew each time the dialog opens, and when the model gets another name meanwhile. */
function useHeader(isOpen: boolean, model: PicturedModel, setHeader: (header: string) => void): void {
  const title = titleOf(model, 'Untitled');
  const [written, setWritten] = useState('');
  // Empty while the dialog is closed, so the next opening counts as a change and writes a heading
  // with the current time, even for the same model. The title itself is never empty, thanks to its
  // fallback.
  const wanted = isOpen ? title : '';
  if (wanted === written) return;
  // State is set during rendering, so React renders again with the new heading before anything is
  // shown. The comparison above ends this: without it every render would set state again until
  // React gives up with an error.
  setWritten(wanted);
  // Replaces whatever the user typed. Since this happens only on opening or after a new title,
  // typing in between is left alone.
  if (wanted) setHeader(`${title} | ${localTime()} | Tarlowe`);
}

/** How much a drag magnifies the picture, per pixel that the pointer moves. */
const DRAG_STEP = 0.002;
/**
 * Keeps the value between 10% and 500%. A long drag would otherwise go below zero: 600 px give a
 * factor of 1 - 1.2 = -0.2, which ends up here as 0.1.
 */
const clampMagnification = (value: number) => Math.min(Math.max(value, 0.1), 5);

/** Saves the diagram as an A4 document, on one page or cut over several. */
export default function PdfExportDialog({ isOpen, onClose }: Props) {
  const id = useId();
  const [scope, setScope] = useState<PictureScope>('model');
  const [options, setOptions] = useState(INITIAL);
  // Merges into the latest state rather than the rendered one, so several changes in one go do not
  // undo each other.
  const change = (fields: Partial<PdfOptions>) => setOptions((current) => ({ ...current, ...fields }));
  const picture = useDiagramPicture(scope, isOpen);
  useHeader(isOpen, picture.model, (header) => change({ header, magnification: 1 }));
  const { isSplit, orientation, magnification } = options;
  // Until the picture has a size, 1 by 1 takes its place, so the grid and the percentages further
  // down can be computed from the first render on.
  const { size = { width: 1, height: 1 } } = picture;
  const { tile, columns, rows } = pageGrid(size, orientation, magnification);
  // Counts tiles only: 3 columns and 2 rows make 6, whether or not a title or end page is chosen
  // as well.
  const pageCount = columns * rows;

  const run = useExport(
    'PDF',
    async (signal, tell) => {
      const { model } = picture;
      // Gives back the picture made for the preview if there is one. Where the preview is only a
      // sketch, the diagram is read now, which is when the progress is of use.
      const taken = await picture.take({ signal, onProgress: tellTaking(tell) });
      tell('PDF 페이지를 그리는 중...');
      const drawing = await openDrawing(taken, signal);
      try {
        const title = titleOf(model, 'Untitled Model');
        // Drawn with the same `options` that go into the document below. Both must agree on the
        // split and the extra pages.
        const images = await drawPages(drawing, options, (done, count) =>
          tell(`PDF 페이지를 그리는 중... ${done}/${count}`),
        );
        tell('PDF 파일을 만드는 중...');
        // The size is that of the picture just drawn, not the one behind the preview, which for a
        // sketch was measured earlier.
        const pdf = {
          title,
          options,
          size: { width: taken.width, height: taken.height },
          images,
          font: await loadKoreanFont(),
        };
        const content = new Blob([await inWorker('writePdf', [pdf], signal)], { type: 'application/pdf' });
        // A model without a name gives `datamodel`, or `datamodel_split` when cut into tiles.
        const name = (model.modelName || 'datamodel') + (isSplit ? '_split' : '');
        return { content, name, ending: '.pdf' };
      } finally {
        // Also reached when a page, the font or the worker fails, so the drawing is released
        // however the export ends.
        drawing.close();
      }
    },
    onClose,
  );
  const close = () => {
    // `ExportButtons` gets `onClose` itself and does not pass through this check.
    if (!run.stage) onClose();
  };

  // The handler keeps the magnification of the render in which the button was pressed, and each
  // move is measured from the point of the press. The moves therefore do not add up, and going
  // back to that point restores the old value.
  const resizeTiles = (press: MouseEvent) => {
    // Keeps the browser from starting a text selection or a drag of its own.
    press.preventDefault();
    followPointer(({ clientX, clientY }) => {
      // Right and down shrink the picture, left and up enlarge it: 100 px right and 50 px down
      // make 150, a factor of 0.7, so 100% becomes 70%. Equal ways right and up cancel out.
      const way = clientX - press.clientX + clientY - press.clientY;
      change({ magnification: clampMagnification(magnification * (1 - DRAG_STEP * way)) });
    });
  };

  return (
    <Dialog isOpen={isOpen} width={800} closable={!run.stage} onClose={close} onRequestClose={close}>
      <h4>PDF 내보내기</h4>
      <div className="mt-4 flex max-h-[70vh] gap-6">
        <div className="-m-1 flex w-1/3 shrink-0 flex-col gap-4 overflow-y-auto p-1">
          <ScopeChoice
            scope={scope}
            onChange={(next) => {
              setScope(next);
              // The other scope has a size of its own, so a magnification picked for the old one
              // would no longer fit.
              change({ magnification: 1 });
            }}
          />
          <fieldset>
            <legend className="mb-1.5 font-bold">분할 모드</legend>
            <Radio.Group vertical value={isSplit} onChange={(next) => change({ isSplit: next })}>
              <Radio value={false}>단일 페이지 (전체 맞춤)</Radio>
              <Radio value={true}>A4 분할 ({pageCount} 페이지)</Radio>
            </Radio.Group>
          </fieldset>
          <fieldset>
            <legend className="mb-1.5 font-bold">용지 방향</legend>
            <Radio.Group value={orientation} onChange={(next) => change({ orientation: next })}>
              <Radio value="landscape">가로</Radio>
              <Radio value="portrait">세로</Radio>
            </Radio.Group>
          </fieldset>
          {isSplit && (
            <div>
              <label htmlFor={`${id}-size`} className="font-bold">
                배율: {Math.round(magnification * 100)}%
              </label>
              <input
                id={`${id}-size`}
                type="range"
                min={10}
                max={200}
                value={magnification * 100}
                className="w-full accent-blue-600"
                onChange={(event) => change({ magnification: Number(event.target.value) / 100 })}
              />
              <p className="text-xs text-quiet">미리보기에서 그리드 라인을 드래그하여 조절 가능</p>
            </div>
          )}
          <fieldset className="flex flex-col gap-1.5">
            <legend className="mb-1.5 font-bold">페이지 옵션</legend>
            <Checkbox checked={options.hasTitlePage} onChange={(hasTitlePage) => change({ hasTitlePage })}>
              제목 페이지 포함
            </Checkbox>
            <Checkbox checked={options.hasEndPage} onChange={(hasEndPage) => change({ hasEndPage })}>
              끝 페이지 포함
            </Checkbox>
          </fieldset>
          <FormItem label="헤더 텍스트" htmlFor={`${id}-header`} className="mb-0">
            <Input
              id={`${id}-header`}
              value={options.header}
              placeholder="모델명 | 날짜 | 도구명"
              onChange={(event) => change({ header: event.target.value })}
            />
          </FormItem>
          <fieldset className="flex flex-col gap-1.5">
            <legend className="mb-1.5 font-bold">푸터 설정</legend>
            <Checkbox
              checked={options.hasPageNumbers}
              onChange={(hasPageNumbers) => change({ hasPageNumbers })}
            >
              페이지 번호
            </Checkbox>
            <Input
              aria-label="추가 푸터 텍스트"
              value={options.footer}
              placeholder="추가 푸터 텍스트"
              onChange={(event) => change({ footer: event.target.value })}
            />
          </fieldset>
        </div>
        <div className="min-w-0 flex-1 overflow-y-auto">
          <h6 className="mb-1.5">미리보기 {isSplit && '(드래그하여 분할 위치 조정)'}</h6>
          <PicturePreview
            picture={picture}
            maxWidth={400}
            maxHeight={440}
            className={isSplit ? 'is-split' : undefined}
            onMouseDown={isSplit ? resizeTiles : undefined}
          >
            {isSplit && (
              <div
                className="picture-preview-grid"
                style={
                  {
                    '--tile-width': `${(tile.width / size.width) * 100}%`,
                    '--tile-height': `${(tile.height / size.height) * 100}%`,
                  } as CSSProperties
                }
              />
            )}
          </PicturePreview>
          <p className="mt-2 text-quiet">
            {isSplit ? `총 ${pageCount} 페이지 (${rows}행 x ${columns}열)` : '1 페이지 (전체 포함)'}
          </p>
        </div>
      </div>
      <ExportButtons run={run} onClose={onClose} />
    </Dialog>
  );
}
