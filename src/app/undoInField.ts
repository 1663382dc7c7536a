/**
 * The browser has one list of typed steps for the whole page: when those of a field are undone, it goes on in the field
 * typed in before, and takes the keyboard along. Undoing and redoing end at the field that has the keyboard.
 */
export function keepUndoInField(): void {
  const check = (event: InputEvent) => {
    if (event.inputType.startsWith('history') && event.target !== document.activeElement)
      event.preventDefault();
  };
  document.addEventListener('beforeinput', check, true);
}
