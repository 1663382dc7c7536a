import { breathe } from '@/core/support/breathe';
import { isRecord } from '@/core/support/nested';

const ITEMS_PER_SLICE = 500;
const encoder = new TextEncoder();

/**
 * The JSON of a record with very long lists. The page can draw between their slices, and to store a blob costs it
 * nothing, where a text of that length would hold it up. It is made of bytes, since the browser dies of one that
 * consists of hundreds of others.
 */
export async function jsonBlob(value: unknown): Promise<Blob> {
  const parts: BlobPart[] = [];
  await addParts(value, parts);
  return new Blob(parts);
}

async function addParts(value: unknown, parts: BlobPart[]): Promise<void> {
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
      parts.push(start === 0 ? '[' : ',', encoder.encode(slice.slice(1, -1)));
      await breathe();
    }
    parts.push(']');
  } else {
    parts.push(JSON.stringify(value));
    await breathe();
  }
}
