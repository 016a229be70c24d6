/*
 * Generates letters from a communication's template and the data of a call. `generate` fills the
 * placeholders, and `deliver` answers with JSON or a file, as the Accept header asks. A document
 * answered as JSON is also stored, until `fulfill` writes it in the type that its own call accepts
 * and deletes it, unless told to preserve it. Both routes check the communication and its driver,
 * which headers name, before they read the body.
 */
import { randomUUID } from "node:crypto";
import { layOutText, writePdf } from "#sandbox/documents";
import { wordFile } from "#sandbox/files";
import {
  type Answer,
  asFields,
  bodyFields,
  type Call,
  type Fields,
  HttpError,
  html,
  isFields,
  malformed,
  optionalList,
  type Route,
  requireText,
  type Store,
  writeJson,
} from "#sandbox/kernel";
import { Domain, type Letter, notFound, type Resource } from "./resources.ts";

/** A letter with its data filled in. One that was generated as JSON waits for its fulfillment. */
interface Document extends Letter {
  id: string;
  /**
   * Compared at fulfillment, so a document can't be fulfilled under another communication.
   */
  communicationId: string;
  createdBy: string;
}

/** By media type. */
const writers: Record<string, (letter: Letter) => Buffer | string | Promise<Buffer>> = {
  "application/pdf": ({ subject, body }) =>
    writePdf(
      layOutText([
        { text: `${subject}\n`, size: 16, font: "Helvetica-Bold" },
        { text: body, size: 11 },
      ]),
    ),
  "application/vnd.openxmlformats-officedocument.wordprocessingml.document": ({ subject, body }) =>
    wordFile(subject, body.split("\n")),
  "text/html": ({ subject, body }) =>
    html`<!doctype html><meta charset="utf-8"><title>${subject}</title><h1>${subject}</h1><p style="white-space: pre-wrap">${body}</p>`
      .text,
  "text/plain": ({ subject, body }) => `${subject}\n\n${body}\n`,
};

export function orchestrationRoutes(store: Store): Route[] {
  const documents = store.collection<Document>("communications/documents");
  return [
    {
      method: "POST",
      path: "/orchestration/api/v1/inputs/ondemand/:domain/generate",
      async answer(call) {
        const { id, content } = communicationOf(store, call);
        const data = await bodyFields(call);
        const document = {
          id: randomUUID(),
          communicationId: id,
          createdBy: header(call, "tovrelUser"),
          subject: fill(String(content.subject), data),
          body: fill(String(content.body), data),
        };
        // A document that is wanted as a file goes out at once and isn't kept, so there is nothing
        // to fulfill later.
        if (wantsJson(call)) documents.put(document.id, document);
        return deliver(call, document);
      },
    },
    {
      method: "POST",
      path: "/orchestration/api/v1/inputs/fulfillment/ondemand/:domain/fulfill",
      async answer(call) {
        const communication = communicationOf(store, call);
        // The header is required. Any value other than `true` lets the document be deleted.
        const isPreserved = header(call, "preserveDocuments") === "true";
        const given = optionalList(await bodyFields(call), "documents");
        if (given.length !== 1) throw malformed("The sandbox fulfills one document at a time");
        const id = requireText(asFields(given[0], "A document"), "id");
        const document = documents.get(id);
        // An unknown id ends here too, since `undefined` equals no communication's id.
        if (document?.communicationId !== communication.id)
          throw notFound(`${communication.name} has no document ${id}. Generate one again`);
        // Writing comes before deleting: if the accepted type has no writer, the 406 leaves the
        // document stored, and the caller can fulfill it with another type.
        const answer = await deliver(call, document);
        if (!isPreserved) documents.delete(id);
        return answer;
      },
    },
  ];
}

/**
 * Node gives header names in lower case, hence the conversion. A missing, empty or multiple value
 * is refused alike.
 */
function header({ headers }: Call, name: string): string {
  const value = headers[name.toLowerCase()];
  if (typeof value === "string" && value) return value;
  throw malformed(`The header ${name} is missing`);
}

function communicationOf(store: Store, call: Call): Resource {
  const domain = new Domain(store, call);
  const communication = domain.get(header(call, "communicationId"), "lumbxcommunication");
  const driver = header(call, "driverDataSource");
  // The driver must be the `prodDsn` of a data source that the communication uses, directly or
  // through other resources.
  if (domain.drivers(communication).includes(driver)) return communication;
  throw malformed(`${driver} is no driver of ${communication.name}`);
}

const acceptedType = ({ headers }: Call): string => headers.accept?.split(";")[0] ?? "*/*";

const wantsJson = (call: Call): boolean => ["application/json", "*/*"].includes(acceptedType(call));

async function deliver(call: Call, document: Document): Promise<Answer> {
  if (wantsJson(call)) return { status: 200, body: { documents: [document] } };
  const type = acceptedType(call);
  // `hasOwn` keeps inherited names such as `constructor` from being taken for a media type.
  const write = Object.hasOwn(writers, type) && writers[type];
  if (!write) throw new HttpError(406, `The sandbox writes JSON and ${Object.keys(writers).join(", ")}`);
  // Text types name their encoding, so that a browser doesn't guess it and garble letters outside
  // ASCII.
  const contentType = type.startsWith("text/") ? `${type}; charset=utf-8` : type;
  return { status: 200, headers: { "content-type": contentType }, body: await write(document) };
}

/**
 * The spaces lie outside the group, so `{{ customer.name }}` captures `customer.name`. The dot
 * matches no line break, so a placeholder must close on its own line.
 */
const placeholder = /\{\{\s*(.*?)\s*\}\}/g;

/** A missing value is refused, so that no letter goes out with a gap. */
function fill(template: string, data: Fields): string {
  // Complete placeholders are blanked first, so a `{{` that remains has no end. `Dear {{name}},
  // {{city` is refused with `{{city` in the message.
  const [unclosed] = /\{\{.*/.exec(template.replace(placeholder, " ")) ?? [];
  if (unclosed) throw malformed(`The letter has a placeholder that isn't closed: ${unclosed}`);
  return template.replace(placeholder, (_, path: string) => {
    // Goes down one name at a time: `customer.name` takes `customer` from the data, then `name`
    // from that. A step that is missing gives null, which is refused below.
    const value = path
      .split(".")
      .reduce<unknown>(
        (owner, name) => (isFields(owner) && Object.hasOwn(owner, name) ? owner[name] : null),
        data,
      );
    const text = typeof value === "string" ? value : writeJson(value);
    // A number such as 400 is written as it stands, while null, lists and objects are recognized
    // by how their JSON begins. Strings skip this test, so a text may begin with a bracket.
    if (typeof value !== "string" && /^(null|[[{])/.test(text))
      throw malformed(`The data has no value for ${path}`);
    return text;
  });
}
