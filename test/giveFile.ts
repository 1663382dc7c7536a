import { onTestFinished, vi } from 'vitest';

/** Answers the next file chooser with a file. `onRead` happens just before its content is there. */
export function giveFile(content: BlobPart, name: string, onRead?: () => unknown): void {
  const choose = vi.spyOn(HTMLInputElement.prototype, 'click').mockImplementation(function (
    this: HTMLInputElement,
  ) {
    const { items, files } = new DataTransfer();
    items.add(new File([content], name));
    this.files = files;
    this.dispatchEvent(new Event('change'));
    choose.mockRestore();
  });
  if (onRead) {
    const read = Blob.prototype.arrayBuffer;
    vi.spyOn(Blob.prototype, 'arrayBuffer').mockImplementationOnce(async function (this: Blob) {
      await onRead();
      return read.call(this);
    });
  }
  onTestFinished(() => choose.mockRestore());
}
