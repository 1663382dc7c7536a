export function StatisticsSettings() {
  return (
    <>
      <h4 className="mb-3">통계</h4>
      <div className="py-16 text-center">
        <p>통계 데이터를 준비중입니다.</p>
        <p className="mt-1 text-xs text-quiet">곧 사용자 활동 통계를 제공할 예정입니다.</p>
      </div>
    </>
  );
}
