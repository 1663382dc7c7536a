/*
 * Shows the pending delete question as a dialog and carries out the answer. A question about nodes
 * gets its wording from the active model, by kind and count; any other question goes to the line
 * dialog, which offers to delete with or without the attributes. Either way the edits run inside
 * one `inOneStep` call, and closing without an answer only calls `closeQuestion`.
 */
import { activeModel } from '@/core/state/store';
import { EdgeDeleteDialog } from '@/diagram/relationships/EdgeDeleteDialog';
import { deletionInView } from '@/diagram/relationships/questionsInView';
import { closeQuestion, deleteLines, useDeleteQuestion } from '@/diagram/selection/deletion';
import { inOneStep, isPhysicalWork } from '@/editing/editModel';
import { deleteNodes } from '@/editing/entities';
import { deleteLine } from '@/editing/relationships';
import { inOneLine, nameInView, objectParticle } from '@/model/records/names';
import { type DiagramNode, isEntity, isMemo } from '@/model/records/nodes';
import { DangerQuestion } from '@/ui/kit';

const MOST_LETTERS = 40;

/** A memo may hold pages of text: its first words tell which one it is. */
function questionAbout(kind: string, text: string): string {
  // Cutting at 40 letters may split a word, so the last piece after a space goes too; a text
  // without spaces keeps all 40. The particle is chosen from `start`, since it must suit the last
  // letter, not the ellipsis.
  const line = inOneLine(text);
  const start = line.length > MOST_LETTERS ? line.slice(0, MOST_LETTERS).replace(/ \S*$/, '') : line;
  const name = start === line ? line : `${start}…`;
  return `선택한 ${kind} "${name}"${objectParticle(start)} 삭제하시겠습니까?`;
}

function describeOne(node: DiagramNode | undefined): string {
  if (!node) return '선택한 노드를 삭제하시겠습니까?';
  if (isMemo(node)) return questionAbout('메모', node.data.title || node.data.content);
  if (isEntity(node)) {
    const { entityName, physicalName } = node.data;
    return questionAbout('엔터티', nameInView(isPhysicalWork(), entityName, physicalName));
  }
  return '선택한 이미지를 삭제하시겠습니까?';
}

/** Heading and question before these boxes go. */
function nodeDeleteTexts(nodes: DiagramNode[]): { title: string; text: string } {
  const entities = nodes.filter(isEntity).length;
  const memos = nodes.filter(isMemo).length;
  // What is neither entity nor memo counts as an image, so the counts add up to `nodes.length`.
  const counts = { 엔터티: entities, 메모: memos, 이미지: nodes.length - entities - memos };
  const kinds = Object.entries(counts).filter(([, count]) => count > 0);
  const title = `${kinds.length === 1 ? kinds[0][0] : '노드'} 삭제 확인`;
  // Also covers no node found, which gets the general question.
  if (nodes.length < 2) return { title, text: describeOne(nodes[0]) };
  if (kinds.length === 1)
    return { title, text: `선택한 ${nodes.length}개의 ${kinds[0][0]}를 삭제하시겠습니까?` };
  // Two entities and a memo give "엔터티 2개와 메모 1개"; with an image too, a comma parts the first two.
  const named = kinds.map(([kind, count]) => `${kind} ${count}개`);
  const list = `${named.slice(0, -1).join(', ')}와 ${named.at(-1)}`;
  return { title, text: `선택한 ${list}를 삭제하시겠습니까?` };
}

function NodeDeleteDialog({ ids, lineIds }: { ids: string[]; lineIds: string[] }) {
  const wanted = new Set(ids);
  const { title, text } = nodeDeleteTexts(activeModel().nodes.filter((node) => wanted.has(node.id)));
  return (
    <DangerQuestion
      isOpen
      title={title}
      message={text}
      onClose={closeQuestion}
      onConfirm={() =>
        inOneStep(() => {
          deleteNodes(ids);
          deleteLines(lineIds);
        })
      }
    />
  );
}

/** Asks before boxes and lines go, one question after the other. */
export function DeleteDialogs() {
  const question = useDeleteQuestion();
  if (!question) return null;
  if (question.kind === 'nodes') return <NodeDeleteDialog {...question} />;
  const { areFound } = question.info;
  // `areFound` decides which option each button sets: `takesFound` when true, `keepsAttributes`
  // when false.
  const answer = (options: Parameters<typeof deleteLine>[1]) =>
    inOneStep(() => {
      deleteLine(question.id, options);
      closeQuestion();
    });
  // The key gives each line a fresh dialog, without state left from the last one.
  return (
    <EdgeDeleteDialog
      key={question.id}
      isOpen
      edgeInfo={deletionInView(question.info)}
      onClose={closeQuestion}
      onDeleteWithAttrs={() => answer({ takesFound: areFound })}
      onDeleteKeepAttrs={() => answer({ keepsAttributes: !areFound })}
    />
  );
}
