import { ArchiveIcon } from "@phosphor-icons/react";
import { formatDateTimes } from "#base/date";
import { type JsonRecord, readList, readRecord, readText } from "#base/json";
import { mapResult, success } from "#base/result";
import { AttributeValues, TraitValues } from "#content/attributes";
import {
  type ContentObject,
  expectCollection,
  idFilter,
  loadPages,
  objectIcon,
  principalName,
  readContentObject,
} from "#content/objects";
import { request, serviceRequest } from "#shell/net";
import { followingLink, type PageQuery } from "#shell/perspective";
import { createList, type HeadCell, type List, ListScreen, NameValueRows } from "#shell/widgets";

interface RetainedObject {
  /** The `item_id`. */
  id: string;
  name: string;
  type: string;
  /** Titles of what keeps it. */
  policies: string[];
  holds: string[];
  folder: string;
  /** Null if the user may not read it. */
  object: ContentObject | null;
}

const titlesOf = (rules: unknown): string[] =>
  readList(rules)
    .map(readRecord)
    .map(({ title, id, enabled }) => `${readText(title ?? id)}${enabled === false ? " (disabled)" : ""}`);

/** Joins a row of the retention list with the object's own record. */
function readRetained(row: JsonRecord, details: JsonRecord = {}): RetainedObject {
  const id = readText(row.item_id);
  const [ancestors] = readList(details.ancestor_names);
  return {
    id,
    name: readText(details.name ?? row.name) || id,
    type: readText(details.type ?? row.type),
    policies: titlesOf(row.policies),
    holds: titlesOf(row.holds),
    // The first ancestor is the subscription's root.
    folder: readList(ancestors).slice(1).join(" / "),
    object: readContentObject(details),
  };
}

const headCells: HeadCell<RetainedObject>[] = [
  { id: "name", label: "Name", sorting: true, filter: true, filterFunc: "lower" },
  { id: "type", label: "Type", code: true, secondary: true, sorting: true, filter: true },
  { id: "folder", label: "Folder", secondary: true },
  { id: "policies", label: "Policies" },
  { id: "holds", label: "Holds" },
];

async function loadDetails(ids: readonly string[], signal: AbortSignal) {
  if (ids.length === 0) return success<JsonRecord[]>([]);
  const query = `include-total=true&fetch-ancestor-names=true&page=1&items-per-page=${ids.length}`;
  const path = `/cms/instances/any/cms_any?${query}&filter=${idFilter(ids)}`;
  return request(serviceRequest("get", path, { signal }), expectCollection(readRecord), { quiet: true });
}

async function loadRetained(query: PageQuery) {
  list.select(null);
  const page = await loadPages(
    "/cms/retention",
    headCells as HeadCell[],
    readRecord,
  )({ ...query, isAction: true });
  if (!page.ok) return page;
  const { rows, total } = page.data;
  const ids = rows.map(({ item_id }) => readText(item_id));
  return mapResult(await loadDetails(ids, query.signal), (details) => ({
    total,
    rows: rows.map((row) =>
      readRetained(
        row,
        details.find(({ id }) => id === row.item_id),
      ),
    ),
  }));
}

const list: List<RetainedObject> = createList({
  load: followingLink("retainedList", loadRetained, (row) => list.select(row)),
});

function Properties({ row: { type, folder, policies, holds, object } }: { row: RetainedObject }) {
  return (
    <>
      <NameValueRows
        rows={[
          ["Type", type],
          ["Folder", folder],
          ["Policies", policies.join(", ")],
          ["Holds", holds.join(", ")],
          ["Owner", object ? principalName(object.owner) : ""],
          ["Updated", object ? formatDateTimes(object.update_time, false) : ""],
        ]}
      />
      {object && <AttributeValues object={object} />}
      {object && <TraitValues traits={object.traits} />}
    </>
  );
}

/** The objects that are under a retention policy or a hold. */
export default function RetainedObjects() {
  return (
    <ListScreen
      list={list}
      headCells={headCells}
      names={{ one: "retained object", many: "retained objects" }}
      icon={ArchiveIcon}
      emptyHint="Put objects under a policy or a hold in the library."
      details={(row) => ({
        icon: row.object ? objectIcon(row.object) : ArchiveIcon,
        title: row.name,
        tabs: [{ label: "Properties", content: <Properties row={row} /> }],
      })}
    />
  );
}
