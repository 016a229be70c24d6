/** The access-control lists of forms. The sandbox stores their permits, but doesn't enforce them. */
import { randomUUID } from "node:crypto";
import {
  type Answer,
  asFields,
  bodyFields,
  type Call,
  type Fields,
  HttpError,
  malformed,
  optionalList,
  optionalText,
  type Route,
  refuseUnknown,
  requireText,
} from "#sandbox/kernel";
import type { FormAcl, FormRecords } from "./records.ts";
import { answerPage, requireUnmodified, root, timeAfter } from "./requests.ts";

const all = `${root}/acls`;

export function aclRoutes(recordsOf: (call: Call) => FormRecords): Route[] {
  const find = (call: Call): FormAcl => {
    const acl = recordsOf(call).acls.get(call.params.id ?? "");
    if (acl) return acl;
    throw new HttpError(404, "The ACL was not found");
  };

  // Stores an ACL, new or changed. A name may occur once among the shared ACLs and once among the
  // others; the ACL's own entry is left out, so that a change may keep its name.
  const save = (call: Call, status: number, acl: FormAcl): Answer => {
    const { acls } = recordsOf(call);
    if (
      [...acls.values()].some(
        ({ id, name, shared }) => id !== acl.id && name === acl.name && shared === acl.shared,
      )
    )
      throw new HttpError(409, `There already is an ACL ${acl.name}`);
    acls.put(acl.id, acl);
    return { status, body: acl };
  };

  return [
    {
      method: "GET",
      path: all,
      answer(call) {
        const [name, shared] = [call.query.get("name"), call.query.get("shared")];
        // An absent or empty parameter admits every ACL. shared is compared as text, so a value
        // other than true or false finds none.
        const fits = (acl: FormAcl) =>
          (!name || acl.name === name) && (!shared || String(acl.shared) === shared);
        return answerPage(call, "acls", [...recordsOf(call).acls.values()].filter(fits));
      },
    },
    {
      method: "POST",
      path: all,
      async answer(call) {
        // shared is taken out before readAcl, which doesn't know it. PUT leaves it in the body, so
        // there it reaches refuseUnknown.
        const { shared = false, ...body } = await bodyFields(call);
        if (typeof shared !== "boolean") throw malformed("shared must be true or false");
        return save(call, 201, {
          id: randomUUID(),
          ...readAcl(body),
          shared,
          updateTime: new Date().toISOString(),
        });
      },
    },
    { method: "GET", path: `${all}/:id`, answer: (call) => ({ status: 200, body: find(call) }) },
    {
      method: "PUT",
      path: `${all}/:id`,
      async answer(call) {
        // The body is awaited first. From find to save nothing waits, so no other request can
        // change the ACL between the check and the write.
        const changes = readAcl(await bodyFields(call));
        const acl = find(call);
        requireUnmodified(call, acl.updateTime, "ACL");
        // Replaces all fields of readAcl: a displayName left out becomes empty and doesn't keep
        // its old value. id and shared stay.
        return save(call, 200, { ...acl, ...changes, updateTime: timeAfter(acl.updateTime) });
      },
    },
    {
      method: "DELETE",
      path: `${all}/:id`,
      answer(call) {
        const { id, name } = find(call);
        const { versions, acls } = recordsOf(call);
        // Looks through all versions, so an older version that still names the ACL blocks the
        // deletion as well.
        const user = [...versions.values()].find(({ aclId }) => aclId === id);
        if (user) throw new HttpError(409, `The form ${user.name} uses the ACL ${name}`);
        acls.delete(id);
        return { status: 204 };
      },
    },
  ];
}

function readAcl(body: Fields) {
  const acl = {
    name: requireText(body, "name"),
    displayName: optionalText(body, "displayName") ?? "",
    description: optionalText(body, "description") ?? "",
    permits: optionalList(body, "permits").map((permit) => asFields(permit, "A permit")),
  };
  // The keys of the result double as the list of known fields, so a field added above is accepted
  // without further change.
  refuseUnknown(body, Object.keys(acl));
  return acl;
}
