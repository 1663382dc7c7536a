export type Bytes = Uint8Array<ArrayBuffer>;

const encoder = new TextEncoder();
export const bytesOf = (text: string): Bytes => encoder.encode(text);

/** Neighbouring texts become one piece. */
function* piecesOf(parts: (string | Bytes)[]): Generator<Bytes> {
  let text = '';
  for (const part of parts) {
    if (typeof part === 'string') {
      text += part;
      continue;
    }
    if (text) yield bytesOf(text);
    text = '';
    yield part;
  }
  if (text) yield bytesOf(text);
}

/**
 * One blob of all `parts`. They come as a stream, since `new Blob` would hold the page up while it copies them. None of
 * them is a blob: the browser dies of one that is made of hundreds of others.
 */
export function blobOf(parts: (string | Bytes)[]): Promise<Blob> {
  const pieces = piecesOf(parts);
  const pull = (stream: ReadableStreamDefaultController<Bytes>) => {
    const { value, done } = pieces.next();
    if (done) stream.close();
    else stream.enqueue(value);
  };
  return new Response(new ReadableStream({ pull })).blob();
}
