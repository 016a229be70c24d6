/** The files that people add to forms. Each becomes a file of the library. */
import type { JsonRecord } from "#base/json";
import { createObject, deleteObject, type ObjectRef } from "#content/objects";
import { renditionsOf, storeContent } from "#content/upload";

/** Those that no submitted data names yet, by the id of their attachment. */
const unused = new Map<string, ObjectRef>();

let openForms = 0;

/** A form's data holds only the attachment's id, so the description of the new document names it. */
export async function uploadAttachment(
  file: File,
  { attachmentId, signal }: { attachmentId: string; signal: AbortSignal },
) {
  const stored = await storeContent(file, file.name, { signal });
  if (!stored.ok) throw new Error(stored.reason);
  const created = await createObject("file", "cms_file", {
    name: file.name,
    description: `Form attachment ${attachmentId}`,
    renditions: renditionsOf(file.name, stored.data),
  });
  if (!created.ok) throw new Error(created.reason);
  unused.set(attachmentId, created.data);
  deleteUnused();
}

/** Submitted data may be stored, so its files stay. */
export function keepAttachments(formData: JsonRecord): void {
  const text = JSON.stringify(formData);
  for (const id of unused.keys()) if (text.includes(id)) unused.delete(id);
}

/**
 * Tells of an open form. Files that nothing names are deleted when the last form closes: until then, Undo can bring them
 * back.
 *
 * @returns closes the form
 */
export function openForm(): () => void {
  openForms++;
  return () => {
    openForms--;
    deleteUnused();
  };
}

/** The last form may have closed while a file was still being uploaded. */
function deleteUnused(): void {
  if (openForms > 0) return;
  for (const file of unused.values()) void deleteObject(file);
  unused.clear();
}
