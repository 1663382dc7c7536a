/*
 * Shows text inputs in their sizes and states, a text area and an input group. All but the empty
 * one share one string, so typing in one changes the others.
 */
import { Search } from 'lucide-react';
import { useState } from 'react';
import { Button, Input, InputGroup } from '@/ui/kit';
import { Row, Section } from './Section';

const SIZES = ['xs', 'sm', 'md', 'lg'] as const;

export function InputSamples() {
  const [text, setText] = useState('고객번호');
  const bound = {
    value: text,
    // The event is typed by the one part that is read, so the same handler fits both the inputs
    // and the text area, whose event types differ.
    onChange: (event: { target: { value: string } }) => setText(event.target.value),
  };
  return (
    <Section title="Input">
      <div className="grid grid-cols-2 gap-2">
        {SIZES.map((size) => (
          <Input key={size} size={size} aria-label={`크기 ${size}`} {...bound} />
        ))}
        <Input placeholder="엔터티 이름을 입력하세요" aria-label="빈 입력" />
        <Input prefix={<Search size={16} />} suffix="12건" aria-label="검색" {...bound} />
        <Input invalid aria-label="오류" {...bound} />
        <Input disabled aria-label="사용 안 함" {...bound} />
      </div>
      <Input textArea rows={3} aria-label="설명" {...bound} />
      <Row>
        <InputGroup>
          <InputGroup.Addon>테이블</InputGroup.Addon>
          <Input aria-label="테이블" {...bound} />
          <Button>적용</Button>
        </InputGroup>
      </Row>
    </Section>
  );
}
