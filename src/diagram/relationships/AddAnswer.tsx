import { Button } from '@/ui/kit';

/** What the answer "추가" does, in the words of all questions that offer it. */
export const AddText = () => (
  <p>
    <strong>추가:</strong> '_dup1', '_dup2' 등의 이름으로 새롭게 추가합니다
  </p>
);

export const AddButton = ({ isDefault, onClick }: { isDefault: boolean; onClick: () => void }) => (
  <Button isDefault={isDefault} variant="solid" color="blue-600" onClick={onClick}>
    추가 (_dup1)
  </Button>
);
