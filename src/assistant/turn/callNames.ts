import type { ToolInput } from '@/assistant/tools/records';
import { looseName } from '@/model/records/names';

/** Language models mix "entity_name" and "entityName"; the tools know only the latter. */
export function convertSnakeToCamel<Value>(value: Value): Value;
export function convertSnakeToCamel(value: unknown): unknown {
  if (Array.isArray(value)) return value.map((each) => convertSnakeToCamel(each));
  if (typeof value !== 'object' || value === null) return value;
  const fields = Object.entries(value).map(([name, field]) => [
    name.replace(/_([a-z])/g, (_, letter: string) => letter.toUpperCase()),
    convertSnakeToCamel(field),
  ]);
  return Object.fromEntries(fields);
}

const textAt = (input: ToolInput, name: string): string => {
  const value = input[name] ?? input[name.replace(/[A-Z]/g, (letter) => `_${letter.toLowerCase()}`)];
  return value === undefined || value === null ? '' : String(value);
};

/** The inputs that say what a call is about; all others only say how. */
const SUBJECTS = new Map<string, string[]>(
  Object.entries({
    add_entity: ['entityName'],
    delete_entity: ['entityName'],
    move_entity: ['entityName', 'x', 'y'],
    add_attribute: ['entityName', 'attributeName'],
    delete_attribute: ['entityName', 'attributeName'],
    add_relationship: ['sourceEntityName', 'targetEntityName'],
    add_unconfirmed_relationship: ['sourceEntityName', 'targetEntityName'],
    delete_relationship: ['sourceEntityName', 'targetEntityName'],
  }),
);

/** A text by which two calls are known that would do the same twice. */
export function getToolCoreKey(toolName: string, input: ToolInput): string {
  const subject = SUBJECTS.get(toolName)?.map((name) => looseName(input[name])) ?? [JSON.stringify(input)];
  return ['CORE', toolName, ...subject].join(':');
}

const NAMES = ['entityName', 'attributeName', 'sourceEntityName', 'targetEntityName'];
const namesIn = (input: ToolInput): string[] =>
  NAMES.map((name) => looseName(input[name])).filter((name) => name !== '');

const ADDS_LINE = ['add_relationship', 'add_unconfirmed_relationship'];

/** Which calls may be wanted anew once one of these has changed the same. */
const TAKES_BACK = new Map<string, string[]>(
  Object.entries({
    // With an entity go its attributes and lines.
    delete_entity: ['add_entity', 'add_attribute', 'move_entity', ...ADDS_LINE],
    delete_attribute: ['add_attribute'],
    delete_relationship: ADDS_LINE,
    add_entity: ['delete_entity'],
    add_attribute: ['delete_attribute'],
    add_relationship: ['delete_relationship'],
    add_unconfirmed_relationship: ['delete_relationship'],
    move_entity: ['move_entity'],
  }),
);

/** Whether a call has taken back what an earlier one did. */
export function takesBack(
  call: { name: string; input: ToolInput },
  earlier: { toolName: string; input: ToolInput },
): boolean {
  if (!TAKES_BACK.get(call.name)?.includes(earlier.toolName)) return false;
  const names = namesIn(earlier.input);
  return namesIn(call.input).every((name) => names.includes(name));
}

const attribute = (input: ToolInput) => `${textAt(input, 'attributeName')} (${textAt(input, 'entityName')})`;
const entity = (input: ToolInput) => textAt(input, 'entityName');
const line = (input: ToolInput) =>
  `${textAt(input, 'sourceEntityName')} → ${textAt(input, 'targetEntityName')}`;

const LABELS = new Map<string, [what: string, subject: (input: ToolInput) => string]>(
  Object.entries({
    add_entity: ['엔터티 추가', entity],
    delete_entity: ['엔터티 삭제', entity],
    update_entity: ['엔터티 수정', entity],
    move_entity: ['엔터티 이동', entity],
    add_attribute: ['속성 추가', attribute],
    delete_attribute: ['속성 삭제', attribute],
    update_attribute: ['속성 수정', attribute],
    add_relationship: ['관계 추가', line],
    add_unconfirmed_relationship: ['미확정 관계 추가', line],
    update_relationship: ['관계 수정', line],
    delete_relationship: ['관계 삭제', line],
  }),
);

/** What the user reads of a call, in one line. */
export function getToolDisplayLabel({ name, input }: { name: string; input: ToolInput }): string {
  const label = LABELS.get(name);
  return label ? `${label[0]}: ${label[1](input)}` : name;
}
