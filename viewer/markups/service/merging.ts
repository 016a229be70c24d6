import { boundingBox } from "../model/geometry.ts";
import type { Markup, Raster, ServiceMarkup } from "../model/markup.ts";
import { areasOf } from "../render/text.ts";
import { markupFields } from "./schemas.ts";
import { loadMarkup, saveMarkup } from "./serialization.ts";

/** Only together do these tell where a markup is. */
const place = ["points", "matrix", "scale", "rectangles", "adds", "pageExtents", "page"];

type Form = Record<string, unknown>;

/** The service may round numbers, order fields anew and give null for missing ones. */
function isSame(one: unknown, other: unknown): boolean {
  if (typeof one === "number" && typeof other === "number")
    return Math.abs(one - other) <= 1e-6 * Math.max(1, Math.abs(one));
  if (typeof one !== "object" || typeof other !== "object" || !one || !other)
    return (one ?? undefined) === (other ?? undefined);
  const [form, otherForm] = [one as Form, other as Form];
  return Object.keys({ ...form, ...otherForm }).every((name) => isSame(form[name], otherForm[name]));
}

/**
 * A markup with unsaved changes as it is once the service has others' changes, too. What was changed here stays, and all
 * else is as the service has it. A redaction that both have moved covers what either covers.
 */
export function withStoredChanges(
  mine: Markup,
  stored: ServiceMarkup,
  rasters: Record<string, Raster>,
): Markup {
  const { original, unconfirmed, pid } = mine;
  const formOf = (markup: Markup) =>
    comparable(saveMarkup({ source: stored.source ?? "", rasters }, markup) as unknown as Form);
  const changed = formOf(mine);
  const theirs = formOf(loadMarkup(stored));
  const isStored = (form: Form) =>
    isSame({ ...form, modifiedTimeStamp: 0 }, { ...theirs, modifiedTimeStamp: 0 });
  if (unconfirmed && isStored(formOf(loadMarkup(unconfirmed))))
    return { ...mine, original: stored, unconfirmed: undefined };
  const base = original ? formOf(loadMarkup(original)) : changed;
  if (isSame(base, theirs)) return mine;
  const merged = mergeForms(base, changed, theirs);
  const isDirty = !isStored(merged);
  return { ...loadMarkup({ ...stored, ...merged, pid }), original: stored, isDirty };
}

/** The fields that the service gives back. */
const comparable = ({ markups, ...form }: Form): Form => ({
  ...Object.fromEntries(Object.keys(markupFields).map((name) => [name, form[name]])),
  ...(Array.isArray(markups) && { markups: markups.map(comparable) }),
});

function mergeForms(base: Form, mine: Form, theirs: Form): Form {
  const isChanged = (form: Form) => (name: string) => !isSame(base[name], form[name]);
  const isMoved = (form: Form) => place.some(isChanged(form));
  const merged = { ...theirs };
  const take = (names: string[]) =>
    Object.assign(merged, Object.fromEntries(names.map((name) => [name, mine[name]])));
  take(Object.keys({ ...base, ...mine }).filter((name) => !place.includes(name) && isChanged(mine)(name)));
  if (isMoved(mine)) take(place);
  if (isChanged(mine)("markups") && isChanged(theirs)("markups"))
    merged.markups = mergeLists(childrenOf(base), childrenOf(mine), childrenOf(theirs));
  if (theirs.type !== "redaction" || !isMoved(theirs)) return merged;
  if (isMoved(mine) && place.some((name) => !isSame(mine[name], theirs[name])))
    Object.assign(merged, coveringBoth(mine, theirs));
  return { ...merged, deleted: theirs.deleted };
}

const childrenOf = ({ markups }: Form) => (markups ?? []) as Form[];

/** What either has removed goes, and what either has added stays. */
function mergeLists(base: Form[], mine: Form[], theirs: Form[]): Form[] {
  const find = (list: Form[], { id }: Form) => list.find((entry) => entry.id === id);
  return [
    ...theirs.flatMap((entry): Form[] => {
      const [before, own] = [find(base, entry), find(mine, entry)];
      if (own) return [mergeForms(before ?? entry, own, entry)];
      return before ? [] : [entry];
    }),
    ...mine.filter((entry) => !find(base, entry) && !find(theirs, entry)),
  ];
}

function coveringBoth(...redactions: Form[]): Form {
  const areas = redactions.flatMap((form) => areasOf(loadMarkup(form as unknown as ServiceMarkup)));
  return { points: boundingBox(areas.flat()), rectangles: [], adds: areas };
}
