import { type JsonRecord, readList, readRecord, readText } from "#base/json";
import { failure, mapResult, type Result } from "#base/result";
import { appContext } from "#shell/context";
import {
  type Expected,
  expectJson,
  expectStatus,
  readAdminPages,
  removeOnce,
  request,
  serviceRequest,
} from "#shell/net";
import { createList, type List, type ListPage, type ListQuery } from "#shell/widgets";

/** The tenant, or its subscription to the application that the user signed in to. */
export type Level = "tenant" | "subscription";

export interface User {
  id: string;
  email: string;
  firstName: string;
  lastName: string;
}

/** A group or a role. */
export interface Group {
  /** As the service gives it: the groups of a subscription have numbers. */
  id: string | number;
  name: string;
  description: string;
  /** Set on a group that an identity provider supplies. */
  partitionId: string;
}

export function readUser({ id, email, firstName, lastName }: JsonRecord): User {
  return {
    id: readText(id),
    email: readText(email),
    firstName: readText(firstName),
    lastName: readText(lastName),
  };
}

export const readGroup = ({ id, name, description, partitionId }: JsonRecord): Group => ({
  id: typeof id === "number" ? id : readText(id),
  name: readText(name),
  description: readText(description),
  partitionId: readText(partitionId),
});

export const fullName = ({ firstName, lastName }: User): string => `${firstName} ${lastName}`.trim();

export function scopePath(level: Level): string {
  const { organizationId, tenantId, applicationId } = appContext();
  const tenant = `/admin/api/v1/organizations/${organizationId}/tenants/${tenantId}`;
  return level === "tenant" ? tenant : `${tenant}/apps/${applicationId}`;
}

export type Resource = "users" | "groups" | "roles";

export const entryPath = (level: Level, resource: Resource, { id }: Pick<Group, "id">): string =>
  `${scopePath(level)}/${resource}/${encodeURIComponent(id)}`;

/** Reads something of a level. The caller reports a failure. */
export async function readScope<Data>(
  level: Level,
  path: string,
  expected: Expected<Data>,
  signal?: AbortSignal,
): Promise<Result<Data>> {
  if (level === "subscription" && appContext().applicationId === "")
    return failure("Enter the application ID in the login settings.");
  return request(serviceRequest("get", scopePath(level) + path, { signal }), expected, { quiet: true });
}

export const expectEntries = (resource: Resource): Expected<JsonRecord[]> =>
  expectJson(({ _embedded }) => readList(readRecord(_embedded)[resource]).map(readRecord));

/** The users, groups or roles of a level; the groups with those of partitions. */
function loadEntries(
  level: Level,
  resource: Resource,
  signal: AbortSignal | undefined,
  parameters: string[],
) {
  const query = [...(resource === "groups" ? ["include-partition-groups=true"] : []), ...parameters].join(
    "&",
  );
  return readScope(level, `/${resource}${query && `?${query}`}`, expectEntries(resource), signal);
}

/** All users or groups of a level. The caller reports a failure. */
export const loadAllEntries = (level: Level, resource: Resource, signal?: AbortSignal) =>
  readAdminPages((paging, page) => loadEntries(level, resource, signal, page > 1 ? [paging] : []));

/** Deletes a user or a group. */
export async function deleteEntry(
  level: Level,
  resource: "users" | "groups",
  entry: Pick<Group, "id">,
): Promise<boolean> {
  const { ok } = await removeOnce({
    request: serviceRequest("delete", entryPath(level, resource, entry), { isAction: true }),
    expected: expectStatus(200, 204),
    isGone: async () =>
      mapResult(await loadAllEntries(level, resource), (rows) => rows.every(({ id }) => id !== entry.id)),
  });
  return ok;
}

/** The filter of a list's first column. The service looks for its text. */
export const searchFilter = { filter: true, filterOperators: ["like"] };

/** A list of users, groups or roles. The service doesn't count, so a full page is taken to have a next one. */
export function createEntryList<Row extends Pick<Group, "id">>(
  level: Level,
  resource: Resource,
  read: (row: JsonRecord) => Row,
): List<Row> {
  const load = async (
    query: ListQuery<undefined> & { signal: AbortSignal },
  ): Promise<Result<ListPage<Row>>> => {
    const { page, rowsPerPage, filters, signal } = query;
    const search = filters.map(({ filter }) => `searchValue=${encodeURIComponent(filter)}`);
    const parameters = [`page=${page + 1}`, `items-per-page=${rowsPerPage}`, ...search];
    return mapResult(await loadEntries(level, resource, signal, parameters), (rows) => ({
      rows: rows.map(read),
      ...(rows.length < rowsPerPage
        ? { total: page * rowsPerPage + rows.length }
        : { prevLink: page > 0 ? `page=${page}` : "", nextLink: `page=${page + 2}` }),
    }));
  };
  return createList<Row>({ rowsPerPage: 25, load });
}
