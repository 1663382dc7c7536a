/*
 * Draws a button for each pairing of four variants with six states, then one row per size with
 * text, icon-only and loading buttons, and last a full-width one. The lists drive the loops, so a
 * new variant, size or state needs only a new entry.
 */
import { Download, Save, Trash2 } from 'lucide-react';
import { Button, type ButtonProps } from '@/ui/kit';
import { Row, Section } from './Section';

const VARIANTS = ['solid', 'twoTone', 'default', 'plain'] as const;
const SIZES = ['xs', 'sm', 'md', 'lg'] as const;
/**
 * The label is both the button's text and its React key, so labels must differ. The props are
 * spread after variant, so an entry with its own variant would override that of the row.
 */
const STATES: [label: string, props: ButtonProps][] = [
  ['보통', {}],
  ['눌림', { active: true }],
  ['사용 안 함', { disabled: true }],
  ['저장 중', { loading: true }],
  ['삭제', { color: 'red', icon: <Trash2 /> }],
  ['완료', { color: 'emerald-500' }],
];

export function ButtonSamples() {
  return (
    <Section title="Button">
      {VARIANTS.map((variant) => (
        <Row key={variant}>
          {STATES.map(([label, props]) => (
            <Button key={label} variant={variant} {...props}>
              {label}
            </Button>
          ))}
        </Row>
      ))}
      {SIZES.map((size) => (
        <Row key={size}>
          <Button size={size} variant="solid">
            모델 저장
          </Button>
          <Button size={size} icon={<Download />}>
            내려받기
          </Button>
          <Button size={size} icon={<Save />} title="저장" />
          <Button size={size} icon={<Save />} shape="circle" variant="twoTone" title="저장" />
          <Button size={size} icon={<Save />} variant="plain" loading title="저장" />
        </Row>
      ))}
      <Button block variant="solid">
        전체 너비
      </Button>
    </Section>
  );
}
