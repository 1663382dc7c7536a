import { onTestFinished, vi } from 'vitest';

/** Answers the next file chooser with a file. */
export function giveFile(content: BlobPart, name: string): void {
  const choose = vi.spyOn(HTMLInputElement.prototype, 'click').mockImplementation(function (
    this: HTMLInputElement,
  ) {
    const { items, files } = new DataTransfer();
    items.add(new File([content], name));
    this.files = files;
    this.dispatchEvent(new Event('change'));
    choose.mockRestore();
  });
  onTestFinished(() => choose.mockRestore());
}
