/** Lets the user choose one file whose name has the given ending (".json"); nothing when he cancels. */
export const pickFile = async (ending: string): Promise<File | undefined> => (await choose(ending, false))[0];

/** Lets the user choose several files whose names have one of the endings (".sql,.txt"). */
export const pickFiles = (endings: string): Promise<File[]> => choose(endings, true);

function choose(endings: string, isMultiple: boolean): Promise<File[]> {
  return new Promise((resolve) => {
    const input = document.createElement('input');
    input.type = 'file';
    input.accept = endings;
    input.multiple = isMultiple;
    input.hidden = true;
    const answer = () => {
      input.remove();
      resolve([...(input.files ?? [])]);
    };
    input.addEventListener('change', answer);
    input.addEventListener('cancel', answer);
    // On the page while it waits: a browser may forget a chooser that nothing refers to.
    document.body.append(input);
    input.click();
  });
}
