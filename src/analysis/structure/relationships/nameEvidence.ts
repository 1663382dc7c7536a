import { type Attribute, attributeNameOf, type Entity, nameOf } from '@/analysis/structure/readEntities';
import { namesOfTables } from '@/model/relationships/namedAfter';
import { isBareName } from '@/model/relationships/oneColumn';

/** Endings of attributes that refer to an entity. One that fits in several spellings speaks for each of them. */
const FK_SUFFIXES = ['ID', 'Id', 'id', '_ID', '_id', '번호', '코드', 'CODE', 'NO'];
export const ENDINGS = new Set(FK_SUFFIXES.map((suffix) => suffix.toUpperCase().replace(/^_/, '')));

/** How many spellings fit what stands behind the name of an entity. */
const spellings = new Map<string, number>();
for (const suffix of FK_SUFFIXES) {
  for (const tail of [suffix.toUpperCase(), `_${suffix.toUpperCase()}`]) {
    spellings.set(tail, (spellings.get(tail) ?? 0) + 1);
  }
}

/** When identifiers give fewer points than this, attributes named after the entity itself count as well. */
const ENOUGH_POINTS = 3;

/** A key in more entities than this, such as the company's code, no longer tells which of them is meant. */
const MOST_OWNERS = 20;

/** An attribute as names are compared: in upper case. */
interface Names {
  attribute: Attribute;
  physical: string;
  logical: string;
  /** The identifier of its entity, named after it: it refers to nobody else. */
  isOwnKey: boolean;
  /** An identifier that other entities have, too, by the same name. */
  isShared?: boolean;
}

export interface Candidate {
  entity: Entity;
  /** What columns may call the entity, longest first. */
  physical: string[];
  logical: string[];
  attributes: Names[];
  /** Identifiers by which others may refer to the entity. A name that fits too many entities is left empty here. */
  identifiers: Names[];
}

/** All entities of a model, ready to be weighed against each other. */
export function prepare(entities: Entity[]): Candidate[] {
  const namesOf = namesOfTables(entities.flatMap(({ physicalName, name }) => [physicalName, name]));
  const candidates = entities.map((entity) => readNames(entity, namesOf));
  const physical = studyKeys(candidates, (key) => key.physical);
  const logical = studyKeys(candidates, (key) => key.logical);
  return candidates.map((candidate) => ({
    ...candidate,
    identifiers: candidate.identifiers.map((key) => ({
      ...key,
      physical: physical.isTelling(key.physical, candidate) ? key.physical : '',
      logical: logical.isTelling(key.logical, candidate) ? key.logical : '',
      isShared: physical.isShared(key.physical) || logical.isShared(key.logical),
    })),
  }));
}

/** What there is to know of the names of identifiers. */
function studyKeys(candidates: Candidate[], nameOfKey: (key: Names) => string) {
  const count = (among: Candidate[]) => {
    const counts = new Map<string, number>();
    for (const name of among.flatMap(({ identifiers }) => identifiers.map(nameOfKey))) {
      counts.set(name, (counts.get(name) ?? 0) + 1);
    }
    return (name: string) => counts.get(name) ?? 0;
  };
  const isAlone = ({ identifiers }: Candidate) => identifiers.length === 1;
  const all = count(candidates);
  const alone = count(candidates.filter(isAlone));
  return {
    isShared: (name: string): boolean => !!name && all(name) > 1,
    /**
     * Whether the name speaks for its entity: not when it says no more than "ID" or "번호", and when many entities share
     * it, only for those that it identifies on its own.
     */
    isTelling: (name: string, candidate: Candidate): boolean =>
      !isBareName(name) && (all(name) <= MOST_OWNERS || (isAlone(candidate) && alone(name) <= MOST_OWNERS)),
  };
}

function readNames(entity: Entity, namesOf: Map<string, string[]>): Candidate {
  const [physical = [], logical = []] = [entity.physicalName, entity.name].map((name) => namesOf.get(name));
  const attributes = entity.attributes.map((attribute) => {
    // The name of a foreign key only tells of its line: by it all children of a parent would join each other.
    const names = attribute.isForeignKey
      ? { physical: '', logical: '' }
      : { physical: attribute.physicalName.toUpperCase(), logical: attribute.name.toUpperCase() };
    const isOwnKey =
      physical.some((own) => [`${own}_ID`, `${own}ID`].includes(names.physical)) ||
      logical.some((own) => [`${own}ID`, `${own} 번호`].includes(names.logical));
    return { attribute, ...names, isOwnKey };
  });
  return {
    entity,
    physical,
    logical,
    attributes,
    identifiers: attributes.filter(({ attribute }) => attribute.isIdentifier),
  };
}

const wordCount = (name: string): number => name.split('_').length;

/**
 * What follows the name of an entity, the first of `names` that fits, in that of an attribute; nothing when none does. A name
 * without its first words needs an ending: many tables have a type, and mean none of user_type.
 */
const restAfter = (names: string[], attribute: string): string | undefined => {
  const isMeant = (name: string) =>
    wordCount(name) === wordCount(names[0]) || ENDINGS.has(attribute.slice(name.length).replace(/^[ _]/, ''));
  const name = names.find((each) => attribute.startsWith(each) && isMeant(each));
  return name && attribute.slice(name.length);
};

/** What an attribute says that is named after the parent: "고객", "고객번호", "CUST_ID". */
function readReference(parent: Candidate, { physical, logical, attribute: { name, physicalName } }: Names) {
  const rest = restAfter(parent.physical, physical)?.replace(/^_/, '');
  if (rest === '') return { points: 1, found: physicalName, shortReason: '부분 일치(물리)' };
  if (rest !== undefined) {
    return ENDINGS.has(rest) && { points: 2.5, found: physicalName, shortReason: '패턴 일치(물리)' };
  }
  const logicalRest = restAfter(parent.logical, logical)?.replace(/^[ _]/, '');
  const isNamedAfter = logicalRest === '' || (!!logicalRest && ENDINGS.has(logicalRest));
  return isNamedAfter && { points: 2, found: name, shortReason: '패턴 일치(논리)' };
}

const isSameText = (a: string, b: string): boolean => !!a && a.toUpperCase() === b.toUpperCase();

const isCalledAs = (one: Attribute, other: Attribute): boolean =>
  isSameText(one.name, other.name) || isSameText(one.physicalName, other.physicalName);

/** Whether `attributes` hold the parent's whole key, or `onlyBrought` what lines have brought into it. */
const haveKey = (parent: Candidate, attributes: Attribute[], onlyBrought = false): boolean =>
  parent.identifiers.every(
    ({ attribute: key }) =>
      (onlyBrought && !key.isForeignKey) || attributes.some((attribute) => isCalledAs(attribute, key)),
  );

interface Evidence {
  points: number;
  reasons: string[];
  isIdentifying: boolean;
  shortReason?: string;
  attributeName?: string;
  parentAttributeName?: string;
}

/** What speaks for `parent` being the parent of `child`. */
export function weigh(parent: Candidate, child: Candidate): Evidence {
  const evidence: Evidence = { points: 0, reasons: [], isIdentifying: false };
  const parentName = nameOf(parent.entity);
  const childName = nameOf(child.entity);
  const count = (
    { attribute }: Names,
    points: number,
    reason: string,
    shortReason: string,
    attributeName = attribute.physicalName || attribute.name,
  ) => {
    evidence.points += points;
    evidence.reasons.push(reason);
    evidence.isIdentifying ||= canIdentify && attribute.isIdentifier;
    evidence.shortReason ??= shortReason;
    evidence.attributeName ??= attributeName;
  };

  // A reference takes along the whole key. An attribute that identifies nobody else tells of the parent without the
  // rest, but not without what comes from the parent's own parents.
  const { attributes } = child.entity;
  const hasWholeKey = haveKey(parent, attributes);
  const hasBroughtKeys = hasWholeKey || haveKey(parent, attributes, true);
  // An identifying line takes the whole key into the child's: a shared company's number alone doesn't ask for that.
  const ownKey = attributes.filter(({ isIdentifier }) => isIdentifier);
  const canIdentify = !hasWholeKey || haveKey(parent, ownKey);
  for (const key of parent.identifiers) {
    const canShareKey = key.isShared ? hasWholeKey : hasBroughtKeys;
    for (const names of child.attributes) {
      const { name, physicalName } = names.attribute;
      const before = evidence.points;
      if (canShareKey && key.physical && names.physical === key.physical) {
        const reason = `${childName}의 물리명 '${physicalName}'가 ${parentName}의 PK 물리명과 일치`;
        count(names, 5, reason, '물리명 동일');
      }
      if (canShareKey && key.logical && names.logical === key.logical) {
        const reason = `${childName}의 논리명 '${name}'가 ${parentName}의 PK 논리명과 일치`;
        count(names, 4, reason, '논리명 동일', name);
      }
      const reference = evidence.points === before && !names.isOwnKey && readReference(parent, names);
      if (reference) {
        const { points, found, shortReason } = reference;
        count(names, points, `${childName}의 속성 '${found}'에서 부모 참조 패턴 발견`, shortReason, found);
      }
      if (evidence.points === before) continue;
      // What is named after its parent, as 권한그룹코드 is, speaks for each part of the key: it means the one of its name.
      const own = parent.identifiers.find(({ attribute }) => isCalledAs(attribute, names.attribute)) ?? key;
      evidence.parentAttributeName ??= attributeNameOf(own.attribute);
    }
  }
  if (evidence.points >= ENOUGH_POINTS) return evidence;

  for (const names of child.attributes) {
    const rest = restAfter(parent.physical, names.physical);
    for (let left = (rest && spellings.get(rest)) || 0; left > 0; left--) {
      count(names, 1.5, `${childName}에 '${names.attribute.physicalName}' FK 패턴 발견`, 'FK 접미사 패턴');
    }
  }
  const [first] = parent.identifiers;
  if (first) evidence.parentAttributeName ??= attributeNameOf(first.attribute);
  return evidence;
}
