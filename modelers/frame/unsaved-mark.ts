const mark = "*";
const unsaved = new Set<object>();

/** Prefixes the page title with "*" and confirms unloading while any modeler on the page has unsaved changes. */
export function setUnsaved(owner: object, isUnsaved: boolean): void {
  if (isUnsaved) unsaved.add(owner);
  else unsaved.delete(owner);
  const { title } = document;
  if (unsaved.size === 0) {
    if (title.startsWith(mark)) document.title = title.slice(mark.length);
    window.removeEventListener("beforeunload", confirmUnload);
  } else {
    if (!title.startsWith(mark)) document.title = mark + title;
    window.addEventListener("beforeunload", confirmUnload);
  }
}

function confirmUnload(event: BeforeUnloadEvent): void {
  event.preventDefault();
  event.returnValue =
    "There are unsaved data, please save before you leave, otherwise your changes get lost!";
}
