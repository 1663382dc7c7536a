import { useNavigate } from 'react-router';
import { Button } from '@/ui/kit';

/** Leads to the page that the user came from. */
export function BackButton() {
  const navigate = useNavigate();
  return (
    <Button variant="plain" size="sm" onClick={() => void navigate(-1)}>
      ← 뒤로가기
    </Button>
  );
}
