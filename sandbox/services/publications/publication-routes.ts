import {
  bodyFields,
  type Call,
  type Collection,
  HttpError,
  malformed,
  type Route,
  type Store,
} from "#sandbox/kernel";
import { Files } from "#sandbox/services/storage";
import { type Publication, publicationsIn, statusOf } from "./publication.ts";
import { PUBLICATIONS, publicationView } from "./publication-view.ts";
import { pagesOf, publish } from "./publishing.ts";

const DEFAULT_COUNT = 25;

export function publicationRoutes(store: Store): Route[] {
  const files = new Files(store);
  const publications = publicationsIn(store);
  const find = ({ caller, params: { id = "" } }: Call): Publication => {
    const publication = publications.get(id);
    if (publication?.contractId === caller.contractId) return publication;
    throw new HttpError(404, `There is no publication ${id}`, { errorCode: "PUBLICATION_NOT_FOUND" });
  };
  return [
    {
      method: "POST",
      path: PUBLICATIONS,
      async answer(call) {
        const publication = await publish(files, call.caller.contractId, await bodyFields(call));
        publications.put(publication.id, publication);
        return { status: 201, body: publicationView(files, publication, call.origin, false) };
      },
    },
    {
      method: "GET",
      path: PUBLICATIONS,
      answer({ caller, query, origin }) {
        const wanted = readTag(query);
        const found = [...publications.values()]
          .filter(({ contractId }) => contractId === caller.contractId)
          .filter(({ tags }) => !wanted || tags.some((tag) => String(tag[wanted.name]) === wanted.value))
          .sort((a, b) => (a.created < b.created ? 1 : -1));
        const offset = count(query, "offset", 0);
        const shown = found.slice(offset, offset + count(query, "count", DEFAULT_COUNT));
        return {
          status: 200,
          body: {
            total: found.length,
            _embedded: {
              "p:get_publications": shown.map((publication) =>
                publicationView(files, publication, origin, false),
              ),
            },
          },
        };
      },
    },
    {
      method: "GET",
      path: `${PUBLICATIONS}/:id`,
      answer: (call) => ({
        status: 200,
        body: publicationView(files, find(call), call.origin, call.query.get("embed") === "page_links"),
      }),
    },
    {
      method: "DELETE",
      path: `${PUBLICATIONS}/:id`,
      answer(call) {
        publications.delete(find(call).id);
        return { status: 204 };
      },
    },
    pageRoute(publications, files, "thumbnails"),
    pageRoute(publications, files, "pages"),
  ];
}

/** Pages are loaded by image elements, which send no token, so the publication's id alone grants access. */
function pageRoute(publications: Collection<Publication>, files: Files, name: string): Route {
  return {
    method: "GET",
    path: `${PUBLICATIONS}/:id/${name}/:page`,
    open: true,
    async answer({ params: { id = "", page } }) {
      const publication = publications.get(id);
      const file = files.get(publication?.document?.fileId ?? "");
      if (!publication || !file || statusOf(publication) !== "Complete") {
        throw new HttpError(404, `There are no ${name} of ${id}`, { errorCode: "ARTIFACT_NOT_FOUND" });
      }
      if (/^image\/(?:png|jpeg)$/.test(file.mimeType)) {
        return {
          status: 200,
          headers: { "content-type": file.mimeType },
          body: files.read(file, 0, file.size - 1),
        };
      }
      const drawn = (await pagesOf(files, file))[Number(page)];
      if (!drawn)
        throw new HttpError(404, `${file.name} has no page ${page}`, { errorCode: "PAGE_NOT_FOUND" });
      return { status: 200, headers: { "content-type": "image/svg+xml" }, body: drawn };
    },
  };
}

/** "contains(tags,name=value)" is unescaped in the query, so query parsing splits it at the equals sign. */
function readTag(query: URLSearchParams): { name: string; value: string } | undefined {
  for (const [key, rest] of query) {
    const name = /^contains\(tags,(.+)$/.exec(key)?.[1];
    if (name && rest.endsWith(")")) return { name, value: rest.slice(0, -1) };
    if (name) throw malformed("The query must read contains(tags,name=value)");
  }
  return undefined;
}

function count(query: URLSearchParams, name: string, missing: number): number {
  const text = query.get(name) ?? String(missing);
  if (/^\d+$/.test(text)) return Number(text);
  throw malformed(`${name} must be a whole number from 0`);
}
