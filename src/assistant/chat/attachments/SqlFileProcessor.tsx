/*
 * Shows a sent script by name and size until the user asks for an analysis. `read` then delivers
 * the text and its figures as one object, and once `found` holds it, the copy button, the summary
 * and the full text appear. A failed read is logged and told to the user; `found` stays unset, so
 * the button for another try remains.
 */
import { Copy, Database } from 'lucide-react';
import { Suspense, useState } from 'react';
import { copyText } from '@/core/bus/copyText';
import { tellUser } from '@/core/bus/tellUser';
import { logError } from '@/core/support/logging';
import { readText } from '@/exchange/json/readText';
import { Button, Fold, ScrollingRows } from '@/ui/kit';
import { lazyPart } from '@/ui/lazyPart';
import { analyzeSql, kindOfStatement } from './analyzeSql';

/**
 * The editor's code is loaded when it is first rendered, and the `Suspense` around it shows
 * nothing meanwhile.
 */
const SqlEditor = lazyPart(() => import('@/ui/sql/SqlEditor'));

/** Longer ones are cut: a script may be one statement of many megabytes. */
const CHIP_LENGTH = 30;
/**
 * For the tooltip, which has room for more of a statement than its chip.
 */
const HINT_LENGTH = 1000;

/**
 * The dots come on top of the length: 31 characters cut to 30 become 33, while a text of exactly
 * 30 stays whole.
 */
const cut = (text: string, length: number): string =>
  text.length > length ? `${text.slice(0, length)}...` : text;

/**
 * The text is kept beside the analysis because the statements are trimmed and have lost their ";".
 * Copying and the editor need the script as it was read.
 */
async function read(file: File) {
  const text = await readText(file, { isLenient: true });
  return { text, ...analyzeSql(text) };
}

/** An SQL script that was sent with a message. What is in it is looked at here, and only when the user asks. */
export function SqlFileProcessor({ file }: { file: File }) {
  const [isReading, setIsReading] = useState(false);
  const [found, setFound] = useState<Awaited<ReturnType<typeof read>>>();

  const analyze = async () => {
    setIsReading(true);
    try {
      setFound(await read(file));
    } catch (error) {
      logError('SQL 파일 분석 오류:', error);
      tellUser('SQL 파일을 읽을 수 없습니다. 파일이 변경되었거나 삭제되었습니다.', 'warning');
    }
    // Reached after a failure as well, since the `catch` does not throw again; otherwise the
    // button would go on showing that it is loading.
    setIsReading(false);
  };
  const copy = async () => {
    // The copy buttons exist only once `found` is set, so the empty text is just for the type.
    // Success is told only when `copyText` confirms it.
    if (await copyText(found?.text ?? '')) tellUser('SQL이 클립보드에 복사되었습니다.');
  };

  return (
    <div className="chat-file w-full">
      <div className="chat-file-name">
        <Database size={15} className="shrink-0" aria-hidden />
        <span className="truncate" title={file.name}>
          {file.name}
        </span>
        <span className="shrink-0 grow text-xs text-quiet">({Math.round(file.size / 1024)} KB)</span>
        {found ? (
          <Button size="xs" icon={<Copy />} onClick={() => void copy()}>
            복사
          </Button>
        ) : (
          <Button size="xs" loading={isReading} onClick={() => void analyze()}>
            분석
          </Button>
        )}
      </div>
      {found && (
        <>
          <p className="my-2 text-xs">
            분석 결과:{' '}
            <strong>
              {found.tableCount}개 테이블, {found.statements.length}개 문장, {found.totalLines}줄
            </strong>
          </p>
          <Fold isInner title="SQL 문장 요약">
            <Statements statements={found.statements} />
          </Fold>
          <Fold
            isInner
            title="SQL 전체 내용"
            openAside={
              <Button size="xs" variant="plain" title="복사" icon={<Copy />} onClick={() => void copy()} />
            }
          >
            <Suspense>
              <SqlEditor label="SQL 전체 내용" value={found.text} />
            </Suspense>
          </Fold>
        </>
      )}
    </div>
  );
}

/**
 * Lays the statements out in rows of two, with each row cut from the list when it is asked for.
 * Five statements make three rows: row 0 takes the first two, and row 2 takes `slice(4, 6)`, which
 * holds just the fifth.
 */
function Statements({ statements }: { statements: string[] }) {
  if (statements.length === 0) return <p className="text-xs text-quiet">분석된 SQL 문장이 없습니다.</p>;
  return (
    <ScrollingRows count={Math.ceil(statements.length / 2)}>
      {(row) =>
        statements.slice(row * 2, row * 2 + 2).map((text, column) => {
          // "select * from a" gives the type SELECT and the class `chat-statement-query`. A
          // statement without white space is its own first word, however long, which is why the
          // type is cut too.
          const { type, category } = kindOfStatement(text);
          return (
            <span
              // biome-ignore lint/suspicious/noArrayIndexKey: a statement never changes its place
              key={column}
              className={`chat-statement chat-statement-${category}`}
              title={cut(text, HINT_LENGTH)}
            >
              {cut(type, CHIP_LENGTH)}: {cut(text, CHIP_LENGTH)}
            </span>
          );
        })
      }
    </ScrollingRows>
  );
}
