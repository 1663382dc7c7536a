import { type AttrItem, marksOf, toEdgeIdList } from '@/model/records/attributes';
import { type DiagramEdge, withKind } from '@/model/records/edges';
import { isIdentifying, isMade } from './carriedKeys';
import type { ModelDraft } from './modelDraft';

/**
 * An identifying line makes identifiers of what it finds in its child. It notes what that was, and gives it back as it was
 * once it is dashed or gone. To be called before `item` becomes its key. `isNew`: the line has just been drawn. What it
 * takes later, and was an identifier all along, says nothing about it.
 */
export function noteSymbol(draft: ModelDraft, lineId: string, item: AttrItem, isNew: boolean): void {
  const { isIdenRel, symbolsBefore } = draft.line(lineId)?.data ?? {};
  const others = toEdgeIdList(item.edgeId).flatMap((id) => draft.line(id) ?? []);
  // What another line has made an identifier was none before either, and what it has made itself was nothing.
  const [noted] = others.flatMap(({ data }) => data?.symbolsBefore?.[item.id] ?? []);
  const wasNothing = isMade(item) && others.some(isIdentifying);
  const isKnown = noted !== undefined || (!wasNothing && (isNew || !item.isIdentifier));
  if (isIdenRel && isKnown)
    draft.changeLine(lineId, { symbolsBefore: { ...symbolsBefore, [item.id]: noted ?? item.symbol ?? '' } });
}

/** `line` as one of the other kind. While it is dashed, it only keeps in mind what was an identifier before it. */
export function withOtherKind(line: DiagramEdge, keys: AttrItem[]): DiagramEdge {
  const changed = withKind(line, !isIdentifying(line));
  const symbolOf = ({ id, symbol = '' }: AttrItem) => line.data?.symbolsBefore?.[id] ?? symbol;
  const noted = keys.filter((item) => isIdentifying(changed) || (!isMade(item) && symbolOf(item) === '#'));
  const symbolsBefore = Object.fromEntries(noted.map((item) => [item.id, symbolOf(item)]));
  return { ...changed, data: { ...changed.data, symbolsBefore } };
}

/**
 * `item`, which a line lets go, as it was, unless another line has made it an identifier as well. What it has made itself is
 * an ordinary key of the others.
 */
export function asBefore(draft: ModelDraft, lineId: string, item: AttrItem): AttrItem {
  const line = draft.line(lineId);
  const others = toEdgeIdList(item.edgeId).flatMap((id) => draft.line(id) ?? []);
  if (!line || others.some(isIdentifying)) return item;
  const isMadeHere = isIdentifying(line) && isMade(item) && others.length > 0;
  const symbol = line.data?.symbolsBefore?.[item.id] ?? (isMadeHere && '*');
  return symbol ? { ...item, ...marksOf(symbol, item) } : item;
}
