/*
 * Maps the HTTP routes of two API generations, v2 and v3, onto one shared set of files. Uploads
 * are streamed through the functions of uploads.ts, and the record that comes back is shaped into
 * an answer by `stored` or `resource`. Downloads and deletions first pass through `find`, which
 * lets a call reach only complete files of the route's own generation.
 */
import { type Answer, type Call, HttpError, type Route, type ServiceFactory } from "#sandbox/kernel";
import { downloadPath, type Generation, storageOrigin } from "./address.ts";
import { download } from "./download.ts";
import { Files, type StoredFile } from "./files.ts";
import { openUpload, storeFile, storePart } from "./uploads.ts";

/** Content storage: the files behind the content objects, in both generations of the service. */
export const contentStorage: ServiceFactory = (store) => {
  const files = new Files(store);
  // Runs once, before the routes are built, so no upload of this service can be under way yet.
  files.removeAbandoned();
  return { name: "storage", routes: routes(files) };
};

function routes(files: Files): Route[] {
  return [
    {
      method: "POST",
      path: "/v2/tenant/:tenant/content",
      async answer(call) {
        // Checked before the body is read, so a refused upload stores nothing.
        if (call.params.tenant !== call.caller.tenantId) {
          throw new HttpError(403, `The token is not for the tenant ${call.params.tenant}`, {
            errorCode: "FORBIDDEN",
          });
        }
        return stored(call, await storeFile(files, call, "v2"));
      },
    },
    {
      method: "GET",
      path: "/v2/content/:id/download",
      answer: (call) => download(files, find(files, call, "v2"), call),
    },
    {
      method: "POST",
      path: "/v3/files/fromStream",
      answer: async (call) => stored(call, await storeFile(files, call, "v3")),
    },
    {
      method: "POST",
      path: "/v3/files",
      async answer(call) {
        const file = await openUpload(files, await call.body());
        return { status: 201, body: resource(file) };
      },
    },
    {
      method: "PUT",
      path: "/v3/files/:id/parts/:part/content",
      async answer(call) {
        const { id = "", part } = call.params;
        await storePart(files, id, Number(part), call);
        // This is the state of the part alone. Whether the whole file is complete is told by GET
        // /v3/files/:id.
        return { status: 201, body: { id, partNumber: Number(part), uploadState: "complete" } };
      },
    },
    {
      method: "GET",
      path: "/v3/files/:id",
      answer({ params: { id = "" } }) {
        // Does not go through `find`, because that refuses unfinished uploads, and this route is
        // where their progress can be read.
        const file = files.getUpload(id);
        if (file?.generation !== "v3") throw missing(id);
        return { status: 200, body: resource(file) };
      },
    },
    {
      method: "GET",
      path: "/v3/files/:id/stream",
      answer: (call) => download(files, find(files, call, "v3"), call),
    },
    { method: "DELETE", path: "/v2/content/:id", answer: (call) => remove(files, call, "v2") },
    { method: "DELETE", path: "/v3/files/:id", answer: (call) => remove(files, call, "v3") },
  ];
}

function find(files: Files, { params: { id = "" } }: Call, generation: Generation): StoredFile {
  const file = files.getUpload(id);
  // An unknown id gives undefined, which equals no generation, so this also covers files that
  // don't exist. Both cases get the same 404.
  if (file?.generation !== generation) throw missing(id);
  if (file.upload) {
    throw new HttpError(409, `Parts of the file ${id} are missing`, { errorCode: "FILE_INCOMPLETE" });
  }
  return file;
}

/**
 * Since it uses `find`, an upload with missing parts is answered with 409 and stays.
 */
function remove(files: Files, call: Call, generation: Generation): Answer {
  files.remove(find(files, call, generation).id);
  return { status: 204 };
}

function missing(id: string): HttpError {
  return new HttpError(404, `There is no file ${id}`, { errorCode: "FILE_NOT_FOUND" });
}

/**
 * v2 answers with the entries alone, v3 puts the same entries beside the fields of the file.
 */
function stored({ origin }: Call, file: StoredFile): Answer {
  const { id, generation } = file;
  const href = storageOrigin(origin) + downloadPath(id, generation);
  const entries = [{ id, _links: { download: { href } } }];
  return { status: 201, body: generation === "v3" ? { ...resource(file), entries } : { entries } };
}

/**
 * A record has `upload` only while parts are missing. Until then `sizeInBytes` is the size
 * announced when the upload was opened, not what has arrived.
 */
function resource({ id, name, mimeType, size, upload }: StoredFile) {
  return {
    id,
    originalFileName: name,
    mimeType,
    sizeInBytes: size,
    uploadState: upload ? "incomplete" : "complete",
    ...(upload && { numberOfParts: upload.numberOfParts, uploadedParts: upload.arrived }),
  };
}
