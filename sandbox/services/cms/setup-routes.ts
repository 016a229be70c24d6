/*
 * Serves what a client needs before it works with content: service links, categories, its tenant,
 * the users of its contract and one setting. All but the setting is read from fixed data. The
 * setting lives in a collection per contract, and `known` guards its key on both reading and
 * writing.
 */
import { type Call, type Collection, HttpError, type Route, type Store } from "#sandbox/kernel";
import { plainFields } from "#sandbox/services/filter";
import { storageOrigin } from "#sandbox/services/storage";
import { people, subscribers, tenants } from "#sandbox/tenant";
import { categories } from "./definitions/system-types.ts";
import { json, listAnswer } from "./list.ts";

/**
 * The one key that `known` accepts; other keys answer 404.
 */
const FULL_TEXT = "ft_search_enabled";

interface Setting {
  key: string;
  value: string;
}

/** The routes that clients call at start-up. */
export function setupRoutes(store: Store): Route[] {
  return [
    {
      method: "GET",
      path: "/cms/service",
      answer: ({ origin }) =>
        json(200, {
          name: "Content metadata service",
          status: "UP",
          _links: {
            self: { href: `${origin}/cms/service` },
            "urn:quennel:linkrel:upload": { href: `${storageOrigin(origin)}/v3/files/fromStream` },
          },
        }),
    },
    {
      method: "GET",
      path: "/cms/categories",
      answer: (call) => listAnswer(call, categories, plainFields({ name: "string" }), (category) => category),
    },
    {
      method: "GET",
      path: "/cms/tenants/:tenant",
      answer({ params: { tenant }, caller }) {
        // Both conditions must hold, so a tenant that exists but isn't the caller's gets the same
        // 404 as one that doesn't exist.
        const found = tenants.find(({ id }) => id === tenant && id === caller.tenantId);
        if (!found)
          throw new HttpError(404, `There is no tenant ${tenant}`, { errorCode: "TENANT_NOT_FOUND" });
        return json(200, { id: found.id, name: found.displayName, searchVersion: "2", auditVersion: "2" });
      },
    },
    {
      method: "GET",
      path: "/cms/subscription-users",
      answer: (call) =>
        listAnswer(
          call,
          users(call),
          plainFields({
            id: "id",
            email: "string",
            first_name: "string",
            last_name: "string",
            status: "string",
          }),
          (user) => user,
        ),
    },
    {
      method: "GET",
      path: "/cms/configs/:key",
      // `known` throws before the default can apply, so "false" is the answer only for the
      // accepted key while nothing has been put.
      answer: ({ params: { key = "" }, caller }) =>
        json(200, settings(store, caller.contractId).get(known(key)) ?? { key, value: "false" }),
    },
    {
      method: "PUT",
      path: "/cms/configs/:key",
      async answer({ params: { key = "" }, caller, body }) {
        const { value } = await body<Partial<Setting>>();
        // Settings are texts: the JSON value `true` without quotes is refused, as is a missing
        // value.
        if (value !== "true" && value !== "false") {
          // `known` runs while the message is built, so an unknown key answers 404 even if the
          // value is wrong as well.
          throw new HttpError(400, `The value of ${known(key)} must be the text "true" or "false"`, {
            errorCode: "INVALID_VALUE",
          });
        }
        // Built from the two fields alone, so whatever else the body holds isn't stored.
        const setting = { key, value };
        settings(store, caller.contractId).put(known(key), setting);
        return json(200, setting);
      },
    },
  ];
}

function users({ caller }: Call) {
  // A contract without an entry has no users, which gives an empty list rather than an error. The
  // order is that of `people`, not of the contract's list.
  const present = subscribers[caller.contractId] ?? [];
  return people
    .filter(({ id }) => present.includes(id))
    .map(({ id, email, firstName, lastName, status }) => ({
      id,
      email,
      first_name: firstName,
      last_name: lastName,
      status,
      service_account: false,
    }));
}

/**
 * The contract in the name keeps one subscription's settings apart from another's.
 */
function settings(store: Store, contractId: string): Collection<Setting> {
  return store.collection(`cms/${contractId}/settings`);
}

function known(key: string): string {
  if (key === FULL_TEXT) return key;
  throw new HttpError(404, `There is no setting ${key}`, { errorCode: "CONFIG_NOT_FOUND" });
}
