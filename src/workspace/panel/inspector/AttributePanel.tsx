/*
 * Shows and edits the attribute picked by the two ids, reading it from the active model in the
 * store on each change. Fields write through updateAttribute, while the PK and NN switches go
 * through setSymbol. Where the attribute is not found, the panel of the model takes its place, and
 * a name that is not complete gets a notice instead of fields.
 */
import { useState } from 'react';
import { useAppSelector } from '@/core/state/store';
import { itemsOfGroup, setSymbol, updateAttribute } from '@/editing/attributes';
import { typeText } from '@/model/attributes/typeText';
import type { AttrItem } from '@/model/records/attributes';
import { findAttrGroup } from '@/model/records/lookups';
import { isCompleteName } from '@/model/records/names';
import { DataTypeFields } from './DataTypeFields';
import { Description } from './Description';
import { Field } from './Field';
import { ModelPanel } from './ModelPanel';
import { PanelSwitch } from './PanelSwitch';
import { SavedText } from './SavedText';
import { Unfolding } from './Unfolding';

/**
 * The literal types from `as const` let item[field] be checked against the fields of an attribute.
 * The same list draws the inputs and decides whether the folded heading says that something is
 * set.
 */
const EXTRA_ATTRIBUTE_FIELDS = [
  ['physicalName', '물리명'],
  ['domainName', '도메인'],
  ['infoTypeName', '인포타입'],
] as const;

interface Props {
  entityId: string;
  attrId: string;
}

export function AttributePanel({ entityId, attrId }: Props) {
  const item = useAppSelector(({ base }) =>
    itemsOfGroup(findAttrGroup(base.common.modelInfo.attrs, entityId), entityId).find(
      ({ id }) => id === attrId,
    ),
  );
  if (!item) return <ModelPanel />;
  if (!isCompleteName(item.text)) return <IncompleteName />;
  // Takes only the fields that changed, so each input can write its own without knowing the
  // others.
  const write = (fields: Partial<AttrItem>, visit?: string) =>
    updateAttribute(entityId, attrId, fields, visit);

  return (
    <div className="inspector">
      <header className="flex items-center gap-3">
        <h6 className="min-w-0 grow truncate" title={item.text}>
          <span className="inspector-label">속성명</span> {item.text}
        </h6>
        <KeySwitches key={attrId} entityId={entityId} item={item} />
      </header>
      <Unfolding title="데이터 타입" summary={typeText(item)}>
        <DataTypeFields key={attrId} item={item} onWrite={write} />
      </Unfolding>
      <Unfolding
        title="추가 속성"
        summary={EXTRA_ATTRIBUTE_FIELDS.some(([field]) => item[field]) ? '설정됨' : '-'}
      >
        {EXTRA_ATTRIBUTE_FIELDS.map(([field, label]) => (
          <Field key={field} label={label}>
            <SavedText
              aria-label={label}
              placeholder={label}
              value={item[field] ?? ''}
              onType={(text, visit) => write({ [field]: text }, visit)}
            />
          </Field>
        ))}
      </Unfolding>
      <Description value={item.description} onType={(text, visit) => write({ description: text }, visit)} />
    </div>
  );
}

/** Whether the attribute is an identifier, and whether it must be filled. An identifier always must. */
function KeySwitches({ entityId, item }: { entityId: string; item: AttrItem }) {
  /** Where NN stood when PK was switched on: there it stays, for PK to go back to. */
  const [kept, setKept] = useState<boolean>();
  // A key shows the remembered NN, or on when nothing is remembered, as for an attribute that was
  // a key already when it was selected. Other attributes show their own isNotNull. The caller's
  // key={attrId} drops the memory when another attribute is chosen.
  const isKey = !!item.isIdentifier;
  const isMandatory = isKey ? (kept ?? true) : !!item.isNotNull;
  const change = (symbol: '#' | '*' | 'o') => void setSymbol(entityId, item.id, symbol);
  return (
    <>
      <PanelSwitch
        label="PK"
        color="amber"
        checked={isKey}
        onChange={(isOn) => {
          // The setting is kept before the symbol changes. With NN off, PK on stores false and
          // sets #; PK off again then reads that false and sets o. With NN on, the same two clicks
          // end at *.
          setKept(isMandatory);
          change(isOn ? '#' : isMandatory ? '*' : 'o');
        }}
      />
      <PanelSwitch
        label="NN"
        color="red"
        checked={isMandatory}
        onChange={(isOn) => {
          // Switching NN off sets o even on a key, so the # is given up as well. Switching it on
          // for a key only changes what is remembered, because writing * would replace the #.
          if (!isOn) change('o');
          else if (isKey) setKept(true);
          else change('*');
        }}
      />
    </>
  );
}

const IncompleteName = () => (
  <div className="inspector-notice">
    <p>속성명이 유효하지 않습니다</p>
    <ul className="mt-2 text-start text-xs">
      <li>• 속성명이 비어있는 경우</li>
      <li>• 특수문자/기호로 시작하는 경우</li>
      <li>• 불완전한 한글 포함</li>
    </ul>
  </div>
);
