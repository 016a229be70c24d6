import { isSecondClick } from "#base/clicks";

const removal = /^(Remove|Delete)\b/;

function isRemoval(event: MouseEvent): boolean {
  const button = event
    .composedPath()
    .find((target) => target instanceof Element && target.matches("button, .MuiChip-deleteIcon"));
  return button instanceof Element && removal.test(button.ariaLabel ?? button.textContent ?? "");
}

/**
 * A double click on what removes something is one click: the next row has come to the place of the removed one, and would
 * go as well.
 */
export function ignoreRepeatedRemovals(): void {
  let hasRemoved = false;
  const click = (event: MouseEvent) => {
    if (!isSecondClick(event)) hasRemoved = isRemoval(event);
    else if (hasRemoved) {
      event.preventDefault();
      event.stopImmediatePropagation();
    }
  };
  window.addEventListener("click", click, { capture: true });
}
