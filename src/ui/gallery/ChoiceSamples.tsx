/*
 * Shows selects, checkboxes, radios and switches in their sizes and states. Several selects are
 * driven by one piece of state, so a type chosen in one of them shows in the others too. Controls
 * given only a default value, or no value, have no state here.
 */
import { useState } from 'react';
import { Button, Checkbox, Input, InputGroup, Radio, Select, Switcher } from '@/ui/kit';
import { Row, Section } from './Section';

const TYPES = [
  { value: 'varchar', label: '문자 VARCHAR(100)' },
  { value: 'number', label: '숫자 NUMBER(10)' },
  { value: 'date', label: '날짜 DATE' },
  { value: 'blob', label: '이진 BLOB', isDisabled: true },
];
/**
 * Values start at 0 and labels at 1: value 0 reads "엔터티 1" and value 999 reads "엔터티 1000".
 */
const ENTITIES = Array.from({ length: 1000 }, (_, at) => ({ value: at, label: `엔터티 ${at + 1}` }));
const SIZES = ['xs', 'sm', 'md', 'lg'] as const;

export function ChoiceSamples() {
  // Null stands for no choice. The fallback satisfies compiler settings that type an indexed read
  // as possibly undefined; TYPES has entries, so the start is varchar.
  const [type, setType] = useState<(typeof TYPES)[number] | null>(TYPES[0] ?? null);
  const [filter, setFilter] = useState('all');
  // Holds the value props of the ticked boxes in the group, so 식별자 starts ticked and 외래키 clear.
  const [ticked, setTicked] = useState<unknown[]>(['key']);
  // The switch's handler below stores the negation of the argument it gets: true passed in stores
  // false. Passing setIsDetailed directly would store the opposite.
  const [isDetailed, setIsDetailed] = useState(true);
  // Spread into the four sized selects, the disabled one, the one with a form error and the one in
  // the input group.
  const list = { options: TYPES, value: type, onChange: setType };

  return (
    <Section title="Select, Checkbox, Radio, Switcher">
      <div className="grid grid-cols-2 gap-2">
        {SIZES.map((size) => (
          <Select key={size} size={size} aria-label={`자료형 ${size}`} {...list} />
        ))}
        <Select options={ENTITIES} placeholder="엔터티 1,000개" isClearable />
        <Select {...list} isDisabled placeholder="사용 안 함" />
        <Select
          {...list}
          field={{ name: 'type' }}
          form={{ touched: { type: true }, errors: { type: '!' } }}
        />
        <Select options={TYPES} isMulti isLoading placeholder="여러 개" />
      </div>
      <InputGroup>
        <Select className="w-48 shrink-0" {...list} />
        <Input aria-label="길이" defaultValue="" placeholder="길이" />
        <Button>적용</Button>
      </InputGroup>
      <Row>
        <Checkbox.Group value={ticked} onChange={setTicked}>
          <Checkbox value="key">식별자</Checkbox>
          <Checkbox value="foreign">외래키</Checkbox>
        </Checkbox.Group>
        <Checkbox indeterminate checked={false}>
          일부 선택
        </Checkbox>
        <Checkbox disabled defaultChecked>
          사용 안 함
        </Checkbox>
        <Checkbox color="emerald-500" defaultChecked>
          초록
        </Checkbox>
      </Row>
      <Row>
        <Radio.Group value={filter} onChange={setFilter}>
          <Radio value="all">전체</Radio>
          <Radio value="invalid">미충족</Radio>
          <Radio value="none" disabled>
            없음
          </Radio>
        </Radio.Group>
      </Row>
      <Row>
        <Switcher
          checked={isDetailed}
          onChange={(wasOn) => setIsDetailed(!wasOn)}
          aria-label="상세 보기"
          checkedContent="켜짐"
          unCheckedContent="꺼짐"
        />
        <Switcher aria-label="자동 저장" />
        <Switcher aria-label="불러오는 중" defaultChecked isLoading />
        <Switcher aria-label="사용 안 함" defaultChecked disabled />
      </Row>
    </Section>
  );
}
