/*
 * These tests pin down how stored access lists are read, edited and written back. Grants are taken
 * out of the lists with their origin, changed, and merged again, and the result is compared with
 * the stored form. They also cover the administrator rule and input that can't be read.
 */
import { expect, test } from "vitest";
import { countGrants, grantsOf, isAdministered, readLists, withGrants } from "./access-lists.ts";

const assignments = (...roles: string[]) => ({
  roleAssignments: roles.map((role) => ({ id: role, role, since: "2024" })),
});
const list = (type: string, users: string[], clients: string[] = []) => ({
  type,
  accessList: { clientAccess: assignments(...clients), userAccess: assignments(...users) },
});

test.each<[string[], string[], boolean]>([
  [[], [], true],
  [["administer", "read"], [], true],
  [["read"], [], false],
  [["administer"], ["read"], false],
  [["read"], ["administer"], true],
])("users %j and clients %j: administered is %j", (users, clients, expected) =>
  expect(isAdministered(list("model", users, clients))).toBe(expected),
);

test("only the grants that were edited change, whatever else the model holds", () => {
  // Two lists share the type "model", and the last one has neither a known type nor an access
  // list.
  const stored = [
    { ...list("model", ["administer"], ["read"]), note: 1 },
    list("model", ["run"]),
    { type: "strange" },
  ];
  const lists = readLists(JSON.stringify(stored)) ?? [];
  const model = grantsOf(lists, "model", "userAccess");
  expect(withGrants(lists, "userAccess", { model, instance: [] })).toEqual(stored);

  const added = { assignment: { id: "new", role: "administer" } };
  // Drops the administer grant of the first list. The new grant has no list index, so it lands in
  // the first model list, while run returns to the second.
  const changed = withGrants(lists, "userAccess", { model: [...model.slice(1), added], instance: [added] });
  expect(changed).toEqual([
    {
      ...stored[0],
      accessList: { clientAccess: assignments("read"), userAccess: { roleAssignments: [added.assignment] } },
    },
    stored[1],
    stored[2],
    {
      type: "instance",
      accessList: {
        clientAccess: { roleAssignments: [] },
        userAccess: { roleAssignments: [added.assignment] },
      },
    },
  ]);
  // One client and one user grant in the first list, one user grant in the second, none in the
  // strange one, one in the new instance list.
  expect(countGrants(changed)).toBe(4);
});

test("a value of an unknown format is unreadable", () => {
  // Empty text counts as no lists yet, unlike text or an object that isn't a list.
  expect([readLists(""), readLists("acl"), readLists({ a: 1 })]).toEqual([[], undefined, undefined]);
});
