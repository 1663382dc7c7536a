import type { DiagramEdge, EdgeData } from '@/model/records/edges';
import type { ModelConfig, ModelRecord } from '@/model/records/model';
import type { DiagramNode } from '@/model/records/nodes';
import type { AttrMergeInfo } from '@/model/relationships/mergeAttributes';

/** Every event of the application: its name and the arguments its handlers receive. */
export interface AppEvents extends DiagramEvents, KeyEvents, WorkflowEvents {
  /** A short message to the user. */
  'SHOW-MSG': [text: string, type?: 'info' | 'warning'];
  /** A line that the chat panel adds to the current chat. */
  CHAT_MESSAGE: [{ message: string; sender?: 'user' | 'assistant' | 'system' }];

  /** A menu, toolbar or favourite was chosen. */
  toolBarSelect: [code: string];
  'MODEL-NEW': [
    names: { modelName: string; modelDescription: string },
    reply?: (model: ModelRecord | null) => void,
  ];
  /** Open models of the server, as they are, as copies, or out of a share group. */
  'MODEL-OPEN': [
    ids: string | string[],
    options?: {
      isClone?: boolean;
      fromSharedGroup?: boolean;
      sharedGroupId?: string;
      sharedAsmtNm?: string;
      isWanted?: () => boolean;
    },
    reply?: (result: unknown, error?: unknown) => void,
  ];
  'SAVE-MODEL-TO-CLOUD': [];
  'SAVE-PROJECT-TO-CLOUD': [
    { projectName: string; models: (Partial<ModelRecord> & { key: string; modelName: string })[] },
  ];
  'OPEN-MODEL-CONFIG': [target?: { tab?: string }];
  /** The criteria of the surveys of names, words, terms and domains were stored with the model. */
  standardInvestigationCriteriaChanged: [modelConfig: ModelConfig];
  'TOGGLE-CHAT': [];
  'SHOW-TEST-MODE': [];
  /**
   * Write the canvas's viewport and sizes into the store; done when `emit` returns. With `isLeaving` another
   * model comes on show next, and fields that are open close. With `isClosing` the page may end, where nobody answers
   * a question any more.
   */
  'FLOW-SAVE': [request?: { resolve?: () => void; isLeaving?: boolean; isClosing?: boolean }];
  /** Asks for `model` with the nodes and lines as they stand on the canvas. */
  'GET-CURRENT-MODEL-DATA': [model: Partial<ModelRecord>, reply?: (current: Partial<ModelRecord>) => void];

  'UNDO-EVENT': [];
  'REDO-EVENT': [];
  'UNDO-REDO-APPLIED': [
    { nodes: DiagramNode[]; edges: DiagramEdge[]; action: string | null; type: 'undo' | 'redo' },
  ];
}

type NodePatch = Record<string, unknown>;

/** Requests to the diagram page. Most come from scripts alone: the program itself calls `editing/`. */
interface DiagramEvents {
  'ENTITY-ADD': [entity?: NodePatch];
  ADD_ENTITIES: [entities: NodePatch[]];
  'ENTITY-UPDATE': [patch: NodePatch & { entityId?: string; id?: string }];
  'ENTITY-DELETE': [entity: string | { entityId: string }];
  'ENTITY-PROPERTIES': [{ entityId: string }];
  'ENTITY-COPY': [{ entityId: string }];
  'ENTITY-DELETE-DIRECT': [ids: string | string[]];
  'ENTITY-MOVE': [{ entityId: string; entityName?: string; x: number; y: number }];
  'CREATE-SUMMARY-ENTITY': [
    { entity: Record<string, string | undefined>; attributes?: Record<string, unknown>[] },
  ];
  'MEMO-ADD': [memo?: NodePatch];
  'MEMO-UPDATE': [patch: NodePatch & { id?: string; memoId?: string }];
  'MEMO-DELETE': [{ memoId: string }];
  'IMAGE-UPDATE': [patch: NodePatch & { id: string }];

  'ATTRIBUTE-ADD': [attribute: Record<string, unknown>];
  'ATTRIBUTE-BATCH': [request: Record<string, unknown>];
  'ATTRIBUTE-UPDATE': [patch: Record<string, unknown>];
  'ATTRIBUTE-DELETE': [target: Record<string, unknown>];

  'RELATIONSHIP-ADD': [request: RelationshipRequest];
  'RELATIONSHIP-ADD-UNCONFIRMED': [request: RelationshipRequest];
  'RELATIONSHIP-UPDATE': [
    { sourceEntityName: string; targetEntityName: string; newRelationType?: 'IR' | 'NR' },
  ];
  'RELATIONSHIP-DELETE': [{ sourceEntityName: string; targetEntityName: string }];
  'EDGE-DELETE': [edgeId: string];
  EDGE_DATA_UPDATE: [{ edgeId: string; data: EdgeData }];

  /** Show an entity, or one of its attribute rows, in the middle of the view. */
  NODE_SELECTED_FROM_MENU: [target: string | { nodeId: string; attrIndex?: number }];
  EDGE_MENU_CLOSE_ALL: [];
  /** Put a picture of the selected boxes on the system's clipboard; `done` is called when that has ended. */
  'COPY-PICTURE': [done?: () => void];
  FOCUS_FIRST_ATTR: [{ entityId: string }];
}

export interface RelationshipRequest {
  sourceEntityName?: string;
  targetEntityName?: string;
  relationType?: string;
  sourceEntityId?: string;
  targetEntityId?: string;
  sourceHandle?: string;
  targetHandle?: string;
  matchedAttributeName?: string;
  matchedParentAttributeName?: string;
}

/** Requests about lines and carried keys, from scripts too. */
interface KeyEvents {
  'FK-IDENTIFIER-CHANGED': [{ edgeId: string; entityId: string; itemId: string; isIdentifier: boolean }];
  EDGE_CONFIRM: [{ edgeId: string }];
  EDGE_UNCONFIRM: [{ edgeId: string }];
  EDGE_RESTORE: [{ edgeId: string }];
  RELTYPE_UPDATE: [{ edge: DiagramEdge; isIdenRel: boolean }];
  NULLCHECK_UPDATE: [{ edge: DiagramEdge; nullCheck: boolean }];
  ATTR_SYMBOL_CHANGE: [{ edgeId: string; nullable: boolean; symbol: string }];
  ATTR_MERGE_CONFIRM: [AttrMergeInfo];
  EXCLUSIVE_REL_FROM_ATTR_MERGE: [AttrMergeInfo & { sourceEdgeIds: string[]; targetEdgeIds: string[] }];
}

export type WorkflowPrefix =
  | 'WORD_WORKFLOW'
  | 'TERM_WORKFLOW'
  | 'NAMING_RULE_WORKFLOW'
  | 'ENTITY_REFINE_WORKFLOW'
  | 'ATTRIBUTE_REFINE_WORKFLOW'
  | 'ATTRIBUTE_BATCH_WORKFLOW'
  | 'QUALITY_INSPECTION_WORKFLOW'
  | 'STANDARD_ANALYSIS_WORKFLOW'
  | 'QUALITY_APPLY_WORKFLOW';

type Named<Name extends string, Args extends unknown[]> = { [Key in Name]: Args };

/** The window of a multi-step analysis asks a step to run; the step answers with its result or an error. */
type WorkflowEvents = Named<`${WorkflowPrefix}_RUN_STEP_${number}`, []> &
  Named<`${WorkflowPrefix}_STEP_${number}_COMPLETE`, [result: unknown]> &
  Named<`${WorkflowPrefix}_STEP_${number}_ERROR`, [error: unknown]> &
  Named<`${WorkflowPrefix}_GO_TO_STEP`, [{ stepKey: string }]>;
