/** Lets the user choose one file whose name has the given ending (".json"); nothing when he cancels. */
export function pickFile(ending: string): Promise<File | undefined> {
  return new Promise((resolve) => {
    const input = document.createElement('input');
    input.type = 'file';
    input.accept = ending;
    input.hidden = true;
    const answer = () => {
      input.remove();
      resolve(input.files?.[0]);
    };
    input.addEventListener('change', answer);
    input.addEventListener('cancel', answer);
    // On the page while it waits: a browser may forget a chooser that nothing refers to.
    document.body.append(input);
    input.click();
  });
}
