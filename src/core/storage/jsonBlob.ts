import { breathe } from '@/core/support/breathe';
import { isRecord } from '@/core/support/nested';
import { type Bytes, blobOf, bytesOf } from './blobOf';

const ITEMS_PER_SLICE = 500;

/**
 * The JSON of a record with very long lists. The page can draw between their slices, and to store a blob costs it
 * nothing, where a text of that length would hold it up.
 */
export async function jsonBlob(value: unknown): Promise<Blob> {
  const parts: (string | Bytes)[] = [];
  await addParts(value, parts);
  return blobOf(parts);
}

async function addParts(value: unknown, parts: (string | Bytes)[]): Promise<void> {
  if (isRecord(value)) {
    const fields = Object.entries(value).filter(([, field]) => field !== undefined);
    for (const [i, [name, field]] of fields.entries()) {
      parts.push(`${i === 0 ? '{' : ','}${JSON.stringify(name)}:`);
      await addParts(field, parts);
    }
    parts.push(fields.length === 0 ? '{}' : '}');
  } else if (Array.isArray(value) && value.length > ITEMS_PER_SLICE) {
    for (let start = 0; start < value.length; start += ITEMS_PER_SLICE) {
      const slice = JSON.stringify(value.slice(start, start + ITEMS_PER_SLICE));
      parts.push(start === 0 ? '[' : ',', bytesOf(slice.slice(1, -1)));
      await breathe();
    }
    parts.push(']');
  } else {
    parts.push(JSON.stringify(value));
    await breathe();
  }
}
