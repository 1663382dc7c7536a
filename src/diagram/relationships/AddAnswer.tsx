import { Button } from '@/ui/kit';

/** What the answer "추가" does, in the words of all questions that offer it; `shared` names stay one attribute. */
export const AddText = ({ shared = [] }: { shared?: string[] }) => (
  <p className="wrap-anywhere">
    <strong>추가:</strong> '_dup1', '_dup2' 등의 이름으로 새롭게 추가합니다
    {shared.length > 0 && ` (${shared.join(', ')}: 기존 속성을 함께 사용)`}
  </p>
);

export const AddButton = ({ isDefault, onClick }: { isDefault: boolean; onClick: () => void }) => (
  <Button isDefault={isDefault} variant="solid" color="blue-600" onClick={onClick}>
    추가 (_dup1)
  </Button>
);
