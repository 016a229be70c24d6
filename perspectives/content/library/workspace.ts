/*
 * Reads what makes up a workspace and turns the raw JSON into one `Workspace` record. Three
 * requests run side by side for the case, its first child node and its roles; the items of that
 * node follow, since their path depends on the answer. The first failure ends the work and is
 * returned as it is, so a caller gets either a complete workspace or an error.
 */
import { readList, readRecord, readText } from "#base/json";
import { allOf, type Result, success } from "#base/result";
import {
  type ContentObject,
  objectPath,
  readAllRows,
  readCollection,
  readContentObject,
} from "#content/objects";
import { appContext } from "#shell/context";
import { expectJson, request, serviceRequest } from "#shell/net";

interface WorkspaceRole {
  name: string;
  /** E-mail addresses of people, and names of groups. */
  members: string[];
}

/** A workspace: a case with the folders that its template laid out. */
export interface Workspace {
  template: string;
  strictness: string;
  /**
   * Null when the case has no child node; `folders` is then empty.
   */
  root: ContentObject | null;
  /**
   * The folders directly under `root`, by name; deeper ones are not read.
   */
  folders: ContentObject[];
  roles: WorkspaceRole[];
}

/**
 * Users are shown by e-mail. An identity that matches no known user, such as a group's name, stays
 * as it is.
 */
const readMember = (member: unknown): string => {
  const identity = readText(readRecord(member).identity);
  return appContext().cmsUsers.find(({ id }) => id === identity)?.email ?? identity;
};

const readRole = (role: unknown): WorkspaceRole => {
  const { name, members } = readRecord(role);
  return { name: readText(name), members: readList(members).map(readMember) };
};

/** The caller reports a failure. */
export async function readWorkspace(object: ContentObject, signal: AbortSignal): Promise<Result<Workspace>> {
  const read = (path: string) =>
    request(serviceRequest("get", path, { signal }), expectJson(readRecord), { quiet: true });
  const path = objectPath(object);
  // The order matters: the answers are taken apart below by their position in this list. One item
  // per page is enough, because only the first node counts as the root.
  const paths = [path, `${path}/case-node-instance-children?page=1&items-per-page=1`, `${path}/roles`];
  const answers = allOf(await Promise.all(paths.map(read)));
  if (!answers.ok) return answers;
  const [whole, nodes, roles] = answers.data;
  const [root = null] = readCollection(nodes, readContentObject);
  // Reads all pages, as a folder could stand on any of them. Documents are among the items too and
  // are filtered out afterwards.
  const items = root
    ? await readAllRows(`${objectPath(root)}/items?sortby=name asc`, readContentObject, signal)
    : success([]);
  if (!items.ok) return items;
  const instance = readRecord(whole?.case_instance);
  return success({
    template: readText(instance.type),
    strictness: readText(instance.case_model_strictness),
    root,
    folders: items.data.filter(({ category }) => category === "folder"),
    roles: readList(readRecord(roles?._embedded)["urn:jxo:roles"]).map(readRole),
  });
}
