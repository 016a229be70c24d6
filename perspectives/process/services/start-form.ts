import { mapResult, type Result } from "#base/result";
import { callForms, type FormChoice, wholeList } from "#content/forms";

/** A model can't name a start form, so it is the published form that has the model's key for its name. */
export async function findStartForm(key: string): Promise<Result<{ form?: FormChoice }>> {
  // The service's filter may match more than the exact name.
  const query = { name: key, status: "PUBLISHED", size: wholeList };
  const listed = await callForms("listRemoteForms", query, { quiet: true });
  return mapResult(listed, ({ forms }) => {
    const form = forms.find(({ name }) => name === key);
    return { form: form && { definitionId: form.id, versionId: form.version.id } };
  });
}
