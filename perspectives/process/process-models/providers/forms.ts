import { type JsonRecord, readCount, readList, readRecord, readText } from "#base/json";
import { dataOr, success } from "#base/result";
import { expectJson, readPages, request, serviceRequest } from "#shell/net";

const definitions = "/ui/v2/definitions";

/** The modeler offers to try again when a list can't be read. A platform without the service has no forms. */
async function read(path: string): Promise<JsonRecord> {
  const answer = await request(serviceRequest("get", path), expectJson(readRecord), { quiet: true });
  if (!answer.ok && answer.status !== 404) throw new Error(answer.reason);
  return dataOr(answer, {});
}

async function listForms(namespace: string, filter = ""): Promise<JsonRecord[]> {
  const query = `namespace=${encodeURIComponent(namespace)}&name=${filter}&allLocale=true&size=1000`;
  const forms = await readPages(async (_page, offset) => {
    const { definitions: rows, total, _links } = await read(`${definitions}?${query}&offset=${offset}`);
    const isLinked = Boolean(readRecord(_links).next);
    return success({ rows: readList(rows).map(readRecord), total: readCount(total), isLinked });
  });
  return dataOr(forms, []);
}

/**
 * The forms that user tasks of a process can show, each in its latest version. A draft on which somebody still works is
 * that only where none is published.
 */
export async function loadForms(namespace: string): Promise<object[]> {
  const [forms, published] = await Promise.all([
    listForms(namespace),
    listForms(namespace, "&status=PUBLISHED"),
  ]);
  const publishedById = new Map(published.map((form) => [readText(form.id), form]));
  return forms.map((form) => {
    const { versionId } = publishedById.get(readText(form.id)) ?? form;
    return {
      id: `${readText(form.id)}|${readText(versionId)}`,
      name: readText(form.name),
      namespace: readText(form.namespace),
    };
  });
}

/** The fields of the form "<key>|<version>", with their default values. */
export async function loadFormContent(id: string): Promise<object[]> {
  const [key = "", version, ...more] = id.split("|");
  if (version === undefined || more.length > 0) return [];
  const query = `withContents=all&allLocale=true&versionId=${encodeURIComponent(version)}`;
  const form = await read(`${definitions}/${encodeURIComponent(key)}?${query}`);
  // Fields that were dropped from the designer's palette are only in the form schema.
  const { schema, formSchema } = readRecord(form.content);
  const [modelFields, formFields] = [readProperties(schema), readProperties(formSchema)];
  return Object.keys({ ...modelFields, ...formFields }).map((name) => {
    const { type, value } = readRecord(modelFields[name] ?? formFields[name]);
    const own = readText(type) || "string";
    return { name, type: own, value: value ?? emptyValues[own] ?? "" };
  });
}

/** The text holds a schema, or a wrapper around one. */
function readProperties(text: unknown): JsonRecord {
  const stored = readRecord(JSON.parse(readText(text) || "{}"));
  return readRecord(readRecord(stored.schema ?? stored).properties);
}

const emptyValues: Record<string, unknown> = {
  number: 0,
  integer: 0,
  boolean: false,
  array: [],
  object: {},
};
