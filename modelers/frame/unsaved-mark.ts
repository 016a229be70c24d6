const mark = "*";
const unsaved = new Set<object>();

/** Prefixes the page title with "*" while any modeler on the page has unsaved changes. */
export function setUnsaved(owner: object, isUnsaved: boolean): void {
  if (isUnsaved) unsaved.add(owner);
  else unsaved.delete(owner);
  const { title } = document;
  if (unsaved.size > 0 && !title.startsWith(mark)) document.title = mark + title;
  if (unsaved.size === 0 && title.startsWith(mark)) document.title = title.slice(mark.length);
}
