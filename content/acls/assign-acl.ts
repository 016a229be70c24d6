import { readText } from "#base/json";
import { dataOr, type Result } from "#base/result";
import { type Acl, definitionPath } from "#content/definitions";
import { type ContentObject, changeContent, objectPath, readMeantVersion } from "#content/objects";
import { notify } from "#shell/context";
import { expectJson, request, serviceRequest } from "#shell/net";
import { noOptions, optionsQuery } from "./acl-options.ts";

/** The target of an ACL: an object, or a type or trait definition. */
export type AclTarget = { mode: "instance"; object: ContentObject } | Definition;

/** The definition of a type or trait. */
export interface Definition {
  mode: "typeDefinition" | "traitDefinition";
  systemName: string;
}

export const nameOf = (target: AclTarget): string =>
  target.mode === "instance" ? target.object.name : target.systemName;

const pathOf = (target: AclTarget): string =>
  target.mode === "instance"
    ? objectPath(target.object)
    : definitionPath(target.mode === "typeDefinition" ? "type" : "trait", target.systemName);

const jobStarted =
  "ACL update operation started. It may take some time to complete depending on the size of the data. Please refresh the page after a while to see the changes.";

/** The id of the ACL that the target has now; "" for none. Somebody may have assigned another one since it was listed. */
export const readAssigned = (target: AclTarget, signal: AbortSignal): Promise<Result<string>> =>
  request(
    serviceRequest("get", pathOf(target), { signal }),
    expectJson(({ acl_id }) => readText(acl_id)),
    { quiet: true },
  );

/** The id in the service's answer; "" when it refused. */
async function send(method: "patch" | "put", path: string, data: object): Promise<string> {
  return dataOr(
    await changeContent(
      method,
      path,
      data,
      expectJson(({ id }) => readText(id) || null),
    ),
    "",
  );
}

/**
 * True if the ACL was assigned, or a job was started to assign it.
 * @param signal that of the dialog. Once it has aborted, nothing is assigned.
 */
export async function assignAcl(
  target: AclTarget,
  acl: Acl,
  options = noOptions,
  signal?: AbortSignal,
): Promise<boolean> {
  let [query, id] = ["", ""];
  if (target.mode === "instance") {
    const object = await readMeantVersion(target.object);
    if (!object || signal?.aborted) return false;
    query = optionsQuery(object.category, options);
    id = await send("put", `${objectPath(object)}/acl${query}`, { id: acl.id });
  } else id = await send("patch", pathOf(target), { acl_id: acl.id });
  if (id === "") return false;
  const isJob = query.includes("async");
  notify("success", isJob ? `${jobStarted}\nJob ID: ${id}` : `${nameOf(target)} has the ACL ${acl.name}.`);
  return true;
}

/** Lets all users of the tenant see objects of a type or trait. */
export const grantBrowse = async (target: Definition): Promise<boolean> => {
  const everyone = { identity: "tenant_users", identity_type: "role_alias", permissions: ["browse"] };
  const isGranted = (await send("patch", `${pathOf(target)}/acl`, { grant: [everyone] })) !== "";
  if (isGranted) notify("success", `All users of the tenant can browse ${target.systemName}.`);
  return isGranted;
};
