import { type AttrItem, neverEmpty } from '@/model/records/attributes';
import { buildEdgeLabels, type DiagramEdge, type EdgeData, followKeys } from '@/model/records/edges';
import {
  appendLine,
  findAttrGroup,
  findLine,
  getIncomingEdges,
  getOutgoingEdges,
} from '@/model/records/lookups';
import type { ModelRecord } from '@/model/records/model';
import { carriesLine, withMappedName } from './carriedKeys';

const NO_ITEMS: AttrItem[] = [];

/** A model being changed. Only what is written is replaced; all other lists and records stay the same objects. */
export class ModelDraft {
  private readonly changedItems = new Map<string, AttrItem[]>();
  private readonly changedLines = new Map<string, DiagramEdge>();
  private readonly addedLines: DiagramEdge[] = [];
  private edges: DiagramEdge[];

  constructor(private readonly model: ModelRecord) {
    this.edges = model.edges;
  }

  get nodes(): ModelRecord['nodes'] {
    return this.model.nodes;
  }

  changedEntities(): string[] {
    return [...this.changedItems.keys()];
  }

  hasItems(entityId: string): boolean {
    return this.changedItems.has(entityId) || !!findAttrGroup(this.model.attrs, entityId);
  }

  items(entityId: string): AttrItem[] {
    return this.changedItems.get(entityId) ?? findAttrGroup(this.model.attrs, entityId)?.items ?? NO_ITEMS;
  }

  /** The identifiers that lines carry on; one without a name follows when it gets one. */
  identifiers(entityId: string): AttrItem[] {
    return this.items(entityId).filter((item) => item.isIdentifier && item.text);
  }

  /** Writes an entity's attributes; one without any keeps a row to type in. */
  setItems(entityId: string, items: AttrItem[]): void {
    if (items !== this.items(entityId)) this.changedItems.set(entityId, neverEmpty(items));
  }

  changeItem(entityId: string, itemId: string, fields: Partial<AttrItem>): void {
    this.setItems(
      entityId,
      this.items(entityId).map((item) => (item.id === itemId ? { ...item, ...fields } : item)),
    );
  }

  line(id: string): DiagramEdge | undefined {
    return this.changedLines.get(id) ?? findLine(this.edges, id);
  }

  linesFrom(entityId: string): DiagramEdge[] {
    return getOutgoingEdges(this.edges, entityId).map((line) => this.changedLines.get(line.id) ?? line);
  }

  linesInto(entityId: string): DiagramEdge[] {
    return getIncomingEdges(this.edges, entityId).map((line) => this.changedLines.get(line.id) ?? line);
  }

  addLine(line: DiagramEdge): void {
    this.edges = appendLine(this.edges, line);
    this.addedLines.push(line);
  }

  removeLine(id: string): void {
    this.edges = this.edges.filter((line) => line.id !== id);
    this.changedLines.delete(id);
  }

  /** Puts `line` where the line `id` stood. */
  replaceLine(id: string, line: DiagramEdge): void {
    this.edges = this.edges.map((other) => (other.id === id ? line : other));
    this.changedLines.delete(id);
    this.changedLines.set(line.id, line);
  }

  changeLine(id: string, data: Partial<EdgeData>): void {
    const line = this.line(id);
    if (line) this.changedLines.set(id, { ...line, data: { ...line.data, ...data } });
  }

  mapName(id: string, name: string, keyName: string): void {
    const line = this.line(id);
    if (line) this.changedLines.set(id, withMappedName(line, name, keyName));
  }

  /** Names a line after the keys it carries; one that carries none keeps its name. */
  relabel(id: string): void {
    const line = this.line(id);
    const keys = line ? this.items(line.target).filter((item) => carriesLine(item, id)) : [];
    if (keys.length > 0) this.changeLine(id, buildEdgeLabels(keys));
  }

  finish(): ModelRecord {
    const { changedItems, changedLines, model } = this;
    // To go through all lines of the model would take long where thousands are drawn one after another.
    const withOtherKeys = [...changedItems.keys()].flatMap((entityId) => this.linesInto(entityId));
    for (const touched of [...this.addedLines, ...changedLines.values(), ...withOtherKeys]) {
      const line = changedLines.get(touched.id) ?? touched;
      const following = followKeys(line, this.items(line.target));
      if (following !== line) changedLines.set(line.id, following);
    }
    const edges =
      changedLines.size > 0 ? this.edges.map((line) => changedLines.get(line.id) ?? line) : this.edges;
    if (edges === model.edges && changedItems.size === 0) return model;
    if (changedItems.size === 0) return { ...model, edges };
    const attrs = model.attrs.map((group) => {
      const items = changedItems.get(group.entityId);
      return items ? { ...group, items } : group;
    });
    for (const [entityId, items] of changedItems) {
      if (!findAttrGroup(model.attrs, entityId)) attrs.push({ entityId, items });
    }
    return { ...model, edges, attrs };
  }
}
