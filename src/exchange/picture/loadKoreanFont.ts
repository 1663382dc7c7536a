import { logError } from '@/core/support/logging';
import { readAsDataUrl } from '@/core/support/readAsDataUrl';

let loaded: string | undefined;

/** The font of all texts in a document, in Base64; undefined when it can't be read, since the document goes without. */
export async function loadKoreanFont(): Promise<string | undefined> {
  if (loaded) return loaded;
  try {
    const answer = await fetch(`${import.meta.env.BASE_URL}fonts/malgun.ttf`);
    if (!answer.ok) throw new Error(`Font fetch failed: ${answer.status}`);
    loaded = (await readAsDataUrl(await answer.blob())).replace(/^[^,]*,/, '');
  } catch (error) {
    logError('Failed to load Korean font:', error);
  }
  return loaded;
}
