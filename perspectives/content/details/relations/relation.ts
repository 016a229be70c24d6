import { mapResult } from "#base/result";
import { buildCmsFilterExpression, cmsCondition } from "#content/cms";
import {
  type ContentObject,
  joinFilters,
  readCmsPage,
  readContentObject,
  readObjects,
} from "#content/objects";
import type { HeadCell, ListQuery } from "#shell/widgets";

/** A relation as one of its two objects sees it. */
export interface Relation extends ContentObject {
  /** The object at the other end; null if it is deleted or not accessible. */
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
  const answer = await readCmsPage(
    "/cms/instances/relation/cms_relation",
    { ...query, filter },
    readContentObject,
  );
  if (!answer.ok) return answer;
  const otherEnd = ({ source, target }: ContentObject) => (source === id ? target : source);
  const allVersions = "(latest eq 'false' or latest eq 'true')";
  const others = await readObjects(answer.data.rows.map(otherEnd), allVersions, query.signal);
  return mapResult(others, (objects) => ({
    ...answer.data,
    rows: answer.data.rows.map((relation) => ({
      ...relation,
      isOutward: relation.source === id,
      other: objects.find((object) => object.id === otherEnd(relation)) ?? null,
    })),
  }));
}
