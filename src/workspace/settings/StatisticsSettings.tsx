/*
 * Renders a heading and a fixed two-line notice, without state.
 */
import { Blank } from '@/ui/kit';

export function StatisticsSettings() {
  return (
    <>
      <h4 className="mb-3">통계</h4>
      <Blank lines={['통계 데이터를 준비중입니다.', '곧 사용자 활동 통계를 제공할 예정입니다.']} />
    </>
  );
}
