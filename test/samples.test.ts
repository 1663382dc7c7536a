/*
 * Checks the sample models on disk, so that a sample edited by hand cannot ship with broken
 * references. The file names are read while the tests are being collected, and each file then goes
 * through three tests: its ids and references, the identifiers carried by its lines, and the
 * places of its boxes. Each test reads its file afresh and shares no model with the others.
 */
import { readdirSync, readFileSync } from 'node:fs';
import { expect, test } from 'vitest';
import { toEdgeIdList } from '@/model/records/attributes';
import { existingHandle } from '@/model/records/handles';
import type { ModelRecord } from '@/model/records/model';
import { type DiagramNode, isEntity } from '@/model/records/nodes';

const FOLDER = new URL('../resources/samples/', import.meta.url);
const files = readdirSync(FOLDER).filter((name) => name.endsWith('.json'));
const read = (file: string): ModelRecord => JSON.parse(readFileSync(new URL(file, FOLDER), 'utf8'));

const itemsOf = (model: ModelRecord, entityId: string) =>
  model.attrs.find((group) => group.entityId === entityId)?.items ?? [];

/**
 * The measured size counts before the one in the data, which is turned into a number in case it is
 * stored as text.
 */
const boxOf = ({ position, measured, data }: DiagramNode) => ({
  left: position.x,
  top: position.y,
  right: position.x + (measured?.width ?? Number(data.width)),
  bottom: position.y + (measured?.height ?? Number(data.height)),
});

// Without files the tests below would have no cases and could not fail, so an empty folder has to
// be caught here.
test('there are samples', () => {
  expect(files.length).toBeGreaterThan(0);
});

test.each(files)('%s is a sound model', (file) => {
  const model = read(file);
  expect(model.key, 'samples get their key when they are opened').toBeUndefined();

  const items = model.attrs.flatMap((group) => group.items);
  // Ids must be unique within nodes, lines and attributes, each taken for itself; attributes are
  // compared across all entities.
  for (const records of [model.nodes, model.edges, items]) {
    expect(new Set(records.map((record) => record.id)).size).toBe(records.length);
  }
  const entities = model.nodes.filter(isEntity);
  // Sorted lists instead of sets, so a second group for the same entity is noticed as well as a
  // missing one.
  expect(model.attrs.map((group) => group.entityId).sort()).toEqual(entities.map((node) => node.id).sort());

  const lineIds = new Set(model.edges.map((line) => line.id));
  // Collects references to lines that do not exist, so a failure shows the ids themselves.
  expect(items.flatMap((item) => toEdgeIdList(item.edgeId)).filter((id) => !lineIds.has(id))).toEqual([]);
});

test.each(files)('%s: every line carries exactly the identifiers of its parent', (file) => {
  const model = read(file);
  for (const { id, source, target, sourceHandle, targetHandle, data } of model.edges) {
    const identifiers = itemsOf(model, source).filter((item) => item.isIdentifier);
    const carried = itemsOf(model, target).filter((item) => toEdgeIdList(item.edgeId).includes(id));
    // The maps lead from a name in the parent to the name in the child, as in { 고객번호: '주문고객번호' }.
    // Merged, their keys must be the identifiers of the source and their values the attributes the
    // target holds for this line.
    const names = Object.assign({}, ...(data?.nameMaps ?? []));
    expect(Object.keys(names).sort(), id).toEqual(identifiers.map((item) => item.text).sort());
    expect(Object.values(names).sort(), id).toEqual(carried.map((item) => item.text).sort());
    if (data?.isIdenRel) expect(carried.every((item) => item.isIdentifier)).toBe(true);
    expect(existingHandle('source', sourceHandle)).toBe(sourceHandle);
    expect(existingHandle('target', targetHandle)).toBe(targetHandle);
  }
});

test.each(files)('%s: no box covers another', (file) => {
  const { nodes } = read(file);
  const overlaps = nodes.flatMap((node, index) => {
    const a = boxOf(node);
    // Compares only with later nodes, so a pair is reported once and no box is held against
    // itself.
    return nodes
      .slice(index + 1)
      .filter((other) => {
        const b = boxOf(other);
        // Boxes that merely touch are allowed: one ending at 200 and another starting at 200 do
        // not overlap.
        return a.left < b.right && b.left < a.right && a.top < b.bottom && b.top < a.bottom;
      })
      .map((other) => `${node.id} / ${other.id}`);
  });
  expect(overlaps).toEqual([]);
});
