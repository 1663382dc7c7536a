/** "20240305091500" as "2024년3월5일 09:15:00"; any other text as it is. */
export function formatCompactDateTime(text: string): string {
  const parts = /^(\d{4})(\d\d)(\d\d)(\d\d)(\d\d)(\d\d)$/.exec(text);
  if (!parts) return text;
  const [, year, month, day, hour, minute, second] = parts;
  return `${year}년${Number(month)}월${Number(day)}일 ${hour}:${minute}:${second}`;
}
