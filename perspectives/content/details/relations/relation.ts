import { buildCmsFilterExpression, cmsCondition } from "#content/cms";
import {
  type ContentObject,
  joinFilters,
  readCollection,
  readContentObject,
  readPage,
} from "#content/objects";
import { request, serviceRequest } from "#shell/net";
import type { HeadCell, ListQuery } from "#shell/widgets";

/** A relation as one of its two objects sees it. */
export interface Relation extends ContentObject {
  /** The object at the other end; null when it is gone, or out of the developer's reach. */
  other: ContentObject | null;
  /** The relation leads from the present object to the other one. */
  isOutward: boolean;
}

/** One page of the relations that an object has, in both directions. */
export async function loadRelations(
  { id }: ContentObject,
  headCells: readonly HeadCell<Relation>[],
  { filters, ...query }: ListQuery<undefined> & { signal: AbortSignal },
) {
  const ends = `(${cmsCondition("source", "eq", id)} or ${cmsCondition("target", "eq", id)})`;
  const filter = joinFilters(ends, buildCmsFilterExpression(filters, headCells));
  const answer = await readPage(
    "/cms/instances/relation/cms_relation",
    { ...query, filter },
    readContentObject,
  );
  if (!("rows" in answer)) return answer;
  const otherEnd = ({ source, target }: ContentObject) => (source === id ? target : source);
  const others = await readObjects(answer.rows.map(otherEnd), query.signal);
  const rows = answer.rows.map((relation) => ({
    ...relation,
    isOutward: relation.source === id,
    other: others.get(otherEnd(relation)) ?? null,
  }));
  return { ...answer, rows };
}

/** Objects by their ids, old versions too. */
async function readObjects(ids: readonly string[], signal: AbortSignal): Promise<Map<string, ContentObject>> {
  if (ids.length === 0) return new Map();
  const list = ids.map((id) => `'${encodeURIComponent(id)}'`).join(",");
  const filter = `id=(${list}) and (latest eq 'false' or latest eq 'true')`;
  const path = `/cms/instances/any/cms_any?page=1&items-per-page=${ids.length}&filter=${filter}`;
  const { data } = await request(serviceRequest("get", path, { signal }));
  return new Map(readCollection(data, readContentObject).map((object) => [object.id, object]));
}
