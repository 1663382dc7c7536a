import { logError } from '@/core/support/logging';

let loaded: string | undefined;

/** The font of all texts in a document, in Base64. Without it a document is better than none. */
export async function loadKoreanFont(): Promise<string | undefined> {
  if (loaded) return loaded;
  try {
    const answer = await fetch(`${import.meta.env.BASE_URL}fonts/malgun.ttf`);
    if (!answer.ok) throw new Error(`Font fetch failed: ${answer.status}`);
    loaded = await toBase64(await answer.blob());
  } catch (error) {
    logError('Failed to load Korean font:', error);
  }
  return loaded;
}

function toBase64(content: Blob): Promise<string> {
  return new Promise((resolve, reject) => {
    const reader = new FileReader();
    reader.onload = () => resolve(String(reader.result).replace(/^[^,]*,/, ''));
    reader.onerror = () => reject(reader.error);
    reader.readAsDataURL(content);
  });
}
