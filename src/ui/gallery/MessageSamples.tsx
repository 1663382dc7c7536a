/*
 * Shows notifications of each type in the page itself, and a button that pushes toasts.
 */
import { Button, Notification, toast } from '@/ui/kit';
import { Row, Section } from './Section';

const TYPES = ['info', 'success', 'warning', 'danger'] as const;

export function MessageSamples() {
  return (
    <Section title="Notification, toast">
      {TYPES.map((type) => (
        <Notification key={type} type={type} duration={0}>
          엔터티 3개를 복사했습니다.
        </Notification>
      ))}
      <Notification type="success" title="내보내기 완료" closable duration={0}>
        PDF 파일이 성공적으로 생성되었습니다.
      </Notification>
      <Row>
        <Button
          onClick={() => {
            // One element is pushed twice, so two equal messages share a placement.
            const node = <Notification type="info">모델을 저장했습니다.</Notification>;
            // void marks the result as ignored on purpose; the second push doesn't wait for this
            // one.
            void toast.push(node, { placement: 'top-center' });
            void toast.push(node, { placement: 'top-center' });
          }}
        >
          메시지 두 개
        </Button>
      </Row>
    </Section>
  );
}
