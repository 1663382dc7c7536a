const COPIED = /^성공:\s*([\w-]+)\s*$/;

/** What the server says of each public model that was to be copied: a summary, and the ids of the copies. */
export function readCopyResults(results: Record<string, unknown>): { summary: string; copies: string[] } {
  const entries = Object.entries(results);
  const isCopied = ([, result]: [string, unknown]) => String(result).startsWith('성공:');
  const copied = entries.filter(isCopied);
  const failed = entries.filter((entry) => !isCopied(entry));
  const copies = copied.flatMap(([, result]) => COPIED.exec(String(result))?.[1] ?? []);
  const lines = [
    ...(copied.length > 0 ? [`${copied.length}개의 모델이 성공적으로 복제되었습니다.`] : []),
    ...(copies.length > 1 ? ['첫 번째 모델을 엽니다. 나머지는 클라우드 열기에 있습니다.'] : []),
    ...(failed.length > 0 ? [`${failed.length}개의 모델 복제 중 오류가 발생했습니다:`] : []),
    ...failed.map(([id, result]) => `모델 ID ${id}: ${String(result)}`),
  ];
  return {
    summary: lines.join('\n') || '복제된 모델이 없습니다.',
    copies,
  };
}
