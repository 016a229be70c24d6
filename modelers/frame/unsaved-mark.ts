const mark = "*";
const unsaved = new Set<object>();

/** Marks the page's title and guards the page while any of its modelers has changes. */
export function setUnsaved(owner: object, isUnsaved: boolean): void {
  if (isUnsaved) unsaved.add(owner);
  else unsaved.delete(owner);
  const { title } = document;
  if (unsaved.size === 0) {
    if (title.startsWith(mark)) document.title = title.slice(mark.length);
    window.removeEventListener("beforeunload", askFirst);
  } else {
    if (!title.startsWith(mark)) document.title = mark + title;
    window.addEventListener("beforeunload", askFirst);
  }
}

const askFirst = (event: BeforeUnloadEvent) => event.preventDefault();
