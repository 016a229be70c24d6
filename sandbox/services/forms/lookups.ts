/** What forms only read: themes, and the dictionaries, users and groups that fill their drop-downs. */
import { type Answer, type Call, HttpError, passesAsTyped, type Route, withoutCase } from "#sandbox/kernel";
import { groups, people } from "#sandbox/tenant";
import type { FormRecords } from "./records.ts";
import { answerPage, fitsFilter, readCount, root } from "./requests.ts";

interface Entry {
  id: string;
  name: string;
  email?: string;
}

const DEFAULT_ITEMS_PER_PAGE = 100;

/**
 * Built once when the module loads and the same for every call. The title goes out in answers
 * although Entry doesn't name it.
 */
const users = people.map(({ id, firstName, lastName, email, title }) => ({
  id,
  name: `${firstName} ${lastName}`,
  email,
  title,
}));

/**
 * The id becomes a string because lookUp compares it strictly with the text from the path.
 */
const groupsOf = ({ caller }: Call): (Entry & { isGroup: true })[] =>
  groups
    .filter(({ tenantId }) => tenantId === caller.tenantId)
    .map(({ id, name }) => ({ id: String(id), name, isGroup: true }));

export function lookupRoutes(recordsOf: (call: Call) => FormRecords): Route[] {
  const valuesOf = (call: Call): Entry[] => {
    // An unknown dictionary ends in a 404 here, for the search as well as for the lookup of one
    // value.
    const { values } = found(recordsOf(call).dictionaries.get(call.params.dictionary ?? ""), "dictionary");
    // Only the language counts: "de-AT" becomes "de", and without the parameter it is "en".
    const language = call.query.get("locale")?.split("-")[0] ?? "en";
    // The language comes from the caller. Looking it up in a Map of the own entries keeps a text
    // such as "constructor" from hitting an inherited property. A language without a name falls
    // back to English, then to the id.
    return values.map(({ id, names }) => ({
      id,
      name: new Map(Object.entries(names)).get(language) ?? names.en ?? id,
    }));
  };
  return [
    {
      method: "GET",
      path: `${root}/themes`,
      answer(call) {
        const themes = [...recordsOf(call).themes.values()].filter((theme) => fitsFilter(theme, call.query));
        // The list leaves out the CSS text of each theme; the route for a single theme answers
        // with the whole record.
        return answerPage(call, "themes", themes, ({ theme: _, ...metadata }) => metadata);
      },
    },
    {
      method: "GET",
      path: `${root}/themes/:id`,
      answer: (call) => ({
        status: 200,
        body: found(recordsOf(call).themes.get(call.params.id ?? ""), "theme"),
      }),
    },
    ...entryRoutes("dictionaries", "dictionary", (call) =>
      [...recordsOf(call).dictionaries.values()].map(({ id, name }) => ({ id, name })),
    ),
    ...entryRoutes("dictionaries/:dictionary/values", "value", valuesOf),
    ...entryRoutes("users", "user", () => users),
    ...entryRoutes("groups", "group", groupsOf),
    ...entryRoutes("usersandgroups", "user or group", (call) => [...groupsOf(call), ...users]),
  ];
}

/** A search by the start of name or email address, and the lookup of one entry. */
function entryRoutes(path: string, what: string, entriesOf: (call: Call) => Entry[]): Route[] {
  const search = (call: Call): Answer => {
    const start = withoutCase(call.query.get("query") ?? "");
    // The limit is applied after the filter, so it counts matches: with items-per-page=1, the
    // first match is returned even if it stands far down the list. An entry without an email
    // address is tested with an empty text in its place.
    const collection = entriesOf(call)
      .filter(({ name, email }) =>
        [name, email].some((text) => passesAsTyped(text ?? "", (typed) => typed.startsWith(start))),
      )
      .slice(0, readCount(call.query, "items-per-page", DEFAULT_ITEMS_PER_PAGE));
    return { status: 200, body: { _embedded: { collection } } };
  };
  const lookUp = (call: Call): Answer => {
    // The search goes through the same entriesOf, so a group outside the caller's tenant is as
    // unknown here as in the list.
    const entry = entriesOf(call).find(({ id }) => id === call.params.id);
    return { status: 200, body: found(entry, what) };
  };
  return [
    { method: "GET", path: `${root}/${path}`, answer: search },
    { method: "GET", path: `${root}/${path}/:id`, answer: lookUp },
  ];
}

function found<T>(record: T | undefined, what: string): T {
  if (record) return record;
  throw new HttpError(404, `The ${what} was not found`);
}
