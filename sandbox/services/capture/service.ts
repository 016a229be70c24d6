/*
 * Builds the capture service, whose routes take uploads, run named services on them, and keep
 * document types and workflows. A service call goes through run, which finds the service by name
 * and hands it the session files, the document types of the caller's contract and the user's
 * languages. Reading a file that isn't stored can lead to run as well, when the id is that of a
 * sample result. The file store and the language map belong to one call of capture and are shared
 * by its routes. At the end sessionRoutes wraps them all.
 */
import {
  asFields,
  type Call,
  type Collection,
  type Fields,
  HttpError,
  type Route,
  type ServiceFactory,
  type Store,
} from "#sandbox/kernel";
import { download, type StoredFile } from "#sandbox/services/storage";
import { DocumentTypes, fieldTypes } from "./document-types.ts";
import { runService } from "./envelope.ts";
import { imagingServices, profileTable } from "./imaging.ts";
import { recognitionServices } from "./recognition.ts";
import { sessionRoutes } from "./session.ts";
import { SessionFiles } from "./session-files.ts";
import { workflowRoutes } from "./workflows.ts";

/**
 * The later spread wins, so a name in both tables would lead to the recognition service.
 */
const services = new Map(Object.entries({ ...imagingServices, ...recognitionServices }));

/** Result files of sample runs by id, as the requests that make them. They run when the file is first read. */
export function sampleResultsIn(store: Store): Collection<{ service: string; request: Fields }> {
  return store.collection("capture/sample-results");
}

/** Reads, classifies and converts scanned documents. */
export const capture: ServiceFactory = (store, tokens, address) => {
  // One instance serves every route, because it remembers in memory which files take no further
  // pieces.
  const files = new SessionFiles(store);
  const typesOf = ({ caller }: Call) => new DocumentTypes(store, caller.contractId);
  /** Of each person's browser, by user id. */
  const knownLanguages = new Map<string, string>();

  /** A process that reads a document in somebody's name sends no languages, so those of its upload count. */
  function languagesOf({ headers, caller: { userId } }: Call): string | undefined {
    // A missing header counts as "*", the value that Node's fetch sends by itself. After an upload
    // with "de-DE", a later call of the same user with "*" still gets "de-DE". A user who has sent
    // no languages gets undefined.
    const { "accept-language": sent = "*" } = headers;
    if (sent !== "*") knownLanguages.set(userId, sent);
    return knownLanguages.get(userId);
  }

  function run(name: string, request: Fields, call: Call) {
    const service = services.get(name);
    // Stands before the check of the service, so a call that ends in 404 still updates the user's
    // languages.
    const languages = languagesOf(call);
    if (service) return runService(name, service, request, { files, types: typesOf(call), languages });
    throw new HttpError(
      404,
      `The sandbox has no capture service ${name}. It has ${[...services.keys()].join(", ")}`,
    );
  }

  async function makeSampleResult(id: string, call: Call): Promise<StoredFile> {
    const sample = sampleResultsIn(store).get(id);
    // The real service answers so for a file that is gone, and callers rely on it.
    if (!sample) throw new HttpError(500, `The file ${id} does not exist`, { errorCode: "ER1044" });
    const result = JSON.stringify(await run(sample.service, sample.request, call));
    // Two first reads can run at the same time. The second look after the await keeps the file
    // that was stored first, and both readers get that one.
    return files.get(id) ?? files.add(Buffer.from(result), "application/json", id);
  }

  const routes: Route[] = [
    ...["/files", "/files/:id"].map(
      (path): Route => ({
        method: "POST",
        path,
        async answer(call) {
          // Called only to remember the languages for later calls.
          languagesOf(call);
          const { id, mimeType, size } = await files.upload(call);
          return { status: 200, body: { id, contentType: mimeType, size } };
        },
      }),
    ),
    {
      method: "GET",
      path: "/files/:id",
      async answer(call) {
        const { id = "" } = call.params;
        // The sample's request runs with the reader as its caller, so the reader's contract and
        // languages count.
        return download(files.storage, files.get(id) ?? (await makeSampleResult(id, call)), call);
      },
    },
    {
      method: "POST",
      path: "/services/:name",
      answer: async (call) =>
        ok(await run(call.params.name ?? "", asFields(await call.body(), "The body"), call)),
    },
    { method: "GET", path: "/tables/imageprocessingprofiles", answer: () => ok({ content: profileTable }) },
    {
      method: "GET",
      path: "/doctypes",
      answer: (call) => ok({ _embedded: { collection: typesOf(call).list() } }),
    },
    {
      method: "POST",
      path: "/configuration/documenttypes",
      answer: async (call) =>
        ok({ configuration: typesOf(call).save(asFields(await call.body(), "The body")) }),
    },
    {
      method: "GET",
      path: "/configuration/types/fieldtypes",
      // Gives the ids alone. The route below gives a field type in full.
      answer: () => ok({ configuration: fieldTypes.map(({ id }) => ({ id })) }),
    },
    {
      method: "GET",
      path: "/configuration/types/fieldtypes/:id",
      answer({ params }) {
        const configuration = fieldTypes.find(({ id }) => id === params.id);
        if (!configuration) throw new HttpError(404, `There is no field type ${params.id}`);
        return ok({ configuration });
      },
    },
    ...workflowRoutes(store, files, address),
  ];
  // Paths above are relative to a session path, and an HttpError thrown in a handler becomes an
  // answer with a status block here.
  return { name: "capture", routes: sessionRoutes(routes, tokens) };
};

function ok(body: object) {
  return { status: 200, body };
}
