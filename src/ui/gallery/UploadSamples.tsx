/*
 * Shows an upload whose check always returns false, a draggable one with files already listed, and
 * a disabled one.
 */
import { Upload } from '@/ui/kit';
import { Section } from './Section';

/**
 * The contents make sizes of 1500 bytes and 1 byte.
 */
const FILES = [
  new File(['x'.repeat(1500)], '주문 모델.json', { type: 'application/json' }),
  new File(['x'], '표준 용어.pdf', { type: 'application/pdf' }),
];

export function UploadSamples() {
  return (
    <Section title="Upload">
      <Upload beforeUpload={() => false} tip={<p className="mt-1 text-xs">언제나 거절합니다.</p>} />
      <Upload draggable multiple fileList={FILES} />
      <Upload draggable disabled>
        사용 안 함
      </Upload>
    </Section>
  );
}
