/**
 * Enter that is held down only repeats where it was pressed. It would confirm the dialog that it has opened, and then open the
 * row that gets the focus.
 */
export function keepHeldEnter(): void {
  let pressedOn: EventTarget | null = null;
  const press = (event: KeyboardEvent) => {
    if (!event.repeat) pressedOn = event.target;
    else if (event.key === "Enter" && event.target !== pressedOn) {
      event.preventDefault();
      event.stopImmediatePropagation();
    }
  };
  window.addEventListener("keydown", press, { capture: true });
}
