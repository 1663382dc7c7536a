/**
 * The text of a file in the form in which the program compares names: some systems write 한 in three parts, and
 * some editors save Korean in their own old way.
 */
export async function readText(file: Blob): Promise<string> {
  const bytes = await file.arrayBuffer();
  const decode = (encoding: string) => new TextDecoder(encoding, { fatal: true }).decode(bytes);
  let text: string;
  try {
    text = decode('utf-8');
  } catch {
    text = decode('euc-kr');
  }
  return text.normalize('NFC');
}
