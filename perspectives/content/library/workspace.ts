import {
  type ContentObject,
  type JsonRecord,
  objectPath,
  readCollection,
  readContentObject,
  readList,
  readRecord,
  readText,
} from "#content/objects";
import { appContext } from "#shell/context";
import { request, serviceRequest } from "#shell/net";

interface WorkspaceRole {
  name: string;
  /** E-mail addresses of people, and names of groups. */
  members: string[];
}

/** A workspace: a case with the folders that its template laid out. */
export interface Workspace {
  template: string;
  strictness: string;
  root: ContentObject | null;
  folders: ContentObject[];
  roles: WorkspaceRole[];
}

const ask = async (path: string): Promise<unknown> => (await request(serviceRequest("get", path))).data;

const readMember = (member: unknown): string => {
  const identity = readText(readRecord(member).identity);
  return appContext().cmsUsers.find(({ id }) => id === identity)?.email ?? identity;
};

const readRole = (role: unknown): WorkspaceRole => {
  const { name, members } = readRecord(role);
  return { name: readText(name), members: readList(members).map(readMember) };
};

export async function readWorkspace(object: ContentObject): Promise<Workspace> {
  const path = objectPath(object);
  const [whole, nodes, roles] = await Promise.all([
    ask(path),
    ask(`${path}/case-node-instance-children?page=1&items-per-page=1`),
    ask(`${path}/roles`),
  ]);
  const [root = null] = readCollection(nodes, readContentObject);
  const items = root && (await ask(`${objectPath(root)}/items?page=1&items-per-page=100&sortby=name asc`));
  const instance: JsonRecord = readRecord(readRecord(whole).case_instance);
  return {
    template: readText(instance.type),
    strictness: readText(instance.case_model_strictness),
    root,
    folders: readCollection(items, readContentObject).filter(({ category }) => category === "folder"),
    roles: readList(readRecord(readRecord(roles)._embedded)["urn:jxo:roles"]).map(readRole),
  };
}
