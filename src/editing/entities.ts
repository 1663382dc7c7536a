import { requireCurrentModel } from '@/core/state/requireCurrentModel';
import { activeModel } from '@/core/state/store';
import { areaOf, sizeOfNode } from '@/model/layout/boxSize';
import { freePlaces } from '@/model/layout/freePlaces';
import { type AttrItem, createEmptyAttrGroup } from '@/model/records/attributes';
import {
  entityFields,
  moveNode,
  patchNodeData,
  renameEntities as renamedEntities,
  tableFields,
} from '@/model/records/editNodes';
import { entityNameOf, findNode } from '@/model/records/lookups';
import type { ModelRecord } from '@/model/records/model';
import {
  createNewImageNode,
  createNewMemoNode,
  createNewNode,
  type DiagramNode,
  type EntityBox,
  type EntityNodeData,
  type EntityTemplate,
  type ImageNodeData,
  type ImageTemplate,
  isEntity,
  isMemo,
  type MemoBox,
  type MemoNodeData,
  type MemoTemplate,
  type Point,
  type Size,
} from '@/model/records/nodes';
import { removeNodes } from '@/model/relationships/removeRelationship';
import { type Answer, done, refuse } from './answer';
import { createAttribute } from './attributes';
import { editModel, inStepNamed, isPhysicalWork, stepOf } from './editModel';
import { runKeyChange } from './questions';
import { coveredAreas, visibleArea } from './visibleArea';

const NO_MODEL = '먼저 새 모델을 작성해주세요.';
const NO_BOX = '엔터티를 찾을 수 없습니다.';

/** An entity to add. Without a place it gets one in view, on free ground. */
export interface NewEntity extends EntityTemplate {
  attributes?: Partial<AttrItem>[];
}

/** Places in view and side by side for boxes of these sizes, where nothing stands. */
function placesFor(sizes: Size[], model: ModelRecord): Point[] {
  if (sizes.length === 0) return [];
  // An area lies behind the boxes that it holds, and new ones may be among them.
  const boxes = model.nodes
    .filter((node) => !isMemo(node) || node.data.preset !== 'area')
    .map((node) => areaOf(node, model.attrs));
  return freePlaces(sizes, visibleArea(model), boxes, coveredAreas());
}

/** Places for `count` new entities that come one after another and are to stand side by side. */
export function findPlaces(count: number): Point[] {
  const size = sizeOfNode(createNewNode());
  return placesFor(new Array(count).fill(size), activeModel());
}

/** Adds boxes with their attributes; those without a place of their own stand side by side. */
function addBoxes<Box extends DiagramNode>(
  boxes: { node: Box; items?: AttrItem[]; isPlaced: boolean }[],
): Box[] {
  let added: Box[] = [];
  editModel((model) => {
    const open = boxes.filter((box) => !box.isPlaced);
    const places = placesFor(
      open.map(({ node, items }) => sizeOfNode(node, items)),
      model,
    );
    added = boxes.map((box) =>
      box.isPlaced ? box.node : { ...box.node, position: places[open.indexOf(box)] },
    );
    const groups = boxes
      .filter(({ node }) => isEntity(node))
      .map(({ node, items }) =>
        items?.length ? { entityId: node.id, items } : createEmptyAttrGroup(node.id),
      );
    return {
      nodes: [...model.nodes, ...added],
      attrs: groups.length > 0 ? [...model.attrs, ...groups] : model.attrs,
    };
  });
  return added;
}

export function addEntities(templates: NewEntity[]): Answer<{ entities: EntityBox[] }> {
  if (!requireCurrentModel()) return refuse(NO_MODEL);
  if (templates.length === 0) return refuse('추가할 엔터티가 없습니다.');
  const boxes = templates.map(({ attributes, ...template }) => ({
    node: createNewNode(template),
    items: attributes?.map(createAttribute),
    isPlaced: !!template.position,
  }));
  return done({ entities: addBoxes(boxes) });
}

export function addMemo(template: MemoTemplate = {}): Answer<{ memo: MemoBox }> {
  if (!requireCurrentModel()) return refuse(NO_MODEL);
  const [memo] = addBoxes([{ node: createNewMemoNode(template), isPlaced: !!template.position }]);
  return done({ memo });
}

export function addImage(template: ImageTemplate): void {
  const node = createNewImageNode(template);
  inStepNamed('이미지 붙여넣기', () => addBoxes([{ node, isPlaced: !!template.position }]));
}

function describeChange(node: DiagramNode): string {
  if (isEntity(node)) return `엔터티 변경: ${node.data.entityName}`;
  return isMemo(node) ? '메모 변경' : '이미지 변경';
}

/** Lays `fields` over the data of a box. */
function changeData(id: string, fields: Record<string, unknown>, subject?: string): Answer {
  const node = findNode(activeModel().nodes, id);
  if (!node) return refuse(NO_BOX);
  editModel(
    (model) => {
      const nodes = patchNodeData(model.nodes, id, fields);
      return nodes && { nodes };
    },
    { description: describeChange(node), subject },
  );
  return done({});
}

const entityData = (model: ModelRecord | undefined, id: string): EntityNodeData | undefined => {
  const node = model && findNode(model.nodes, id);
  return node && isEntity(node) ? node.data : undefined;
};

/**
 * Changes an entity. A new name in brackets makes it logical only, unless `fields` say otherwise. In the physical view a
 * hidden name may go along with the table's.
 */
export function updateEntity(id: string, fields: Partial<EntityNodeData>, subject?: string): Answer {
  const data = entityData(activeModel(), id);
  if (!data) return refuse(NO_BOX);
  const change = isPhysicalWork()
    ? tableFields(fields, data, entityData(stepOf(subject)?.state, id))
    : entityFields(fields, data);
  return changeData(id, change, subject);
}

/** Names several entities anew in one step, by their ids. Names that would stand twice are left out. */
export function renameEntities(names: ReadonlyMap<string, string>): Answer<{ renamed: ReadonlySet<string> }> {
  const { nodes, renamed } = renamedEntities(activeModel().nodes, names);
  if (renamed.size === 0) return refuse('이름을 바꿀 수 있는 엔터티가 없습니다.');
  editModel(() => ({ nodes }));
  return done({ renamed });
}

/** `visit`: consecutive changes of the same fields in one visit are one step, for texts are written while typed. */
export const updateMemo = (id: string, fields: Partial<MemoNodeData>, visit?: string): Answer =>
  changeData(id, fields, visit && [visit, ...Object.keys(fields)].join());

export const updateImage = (id: string, fields: Partial<ImageNodeData>): Answer => changeData(id, fields);

export function moveEntity(id: string, { x, y }: Point): Answer {
  if (!Number.isFinite(x) || !Number.isFinite(y)) return refuse('위치가 올바르지 않습니다.');
  const node = findNode(activeModel().nodes, id);
  if (!node) return refuse(NO_BOX);
  if (node.position.x === x && node.position.y === y) return done({});
  // Named here, a move is a step however short it is: somebody has asked for this very place.
  editModel(({ nodes }) => ({ nodes: moveNode(nodes, id, { x, y }) }), {
    description: `위치 이동: ${entityNameOf(activeModel().nodes, id)}`,
  });
  return done({});
}

/** Removes boxes with their lines, without asking. The keys they gave to others stay as ordinary attributes. */
export function deleteNodes(ids: string[]): Answer {
  const { nodes } = activeModel();
  if (!ids.some((id) => findNode(nodes, id))) return refuse(NO_BOX);
  return runKeyChange((model) => removeNodes(model, ids));
}
