/** The drafts of access-control lists. */
import type { AclDefinition } from "../records.ts";
import { IndexedDbStore, type StoredRecord } from "./database.ts";

/** The record of the table "registry" that lists the references of saved ACL drafts. */
const SAVED_ACLS_KEY = "saved_acls";

export type AclRecord = StoredRecord<AclDefinition>;

export class AclStore extends IndexedDbStore<AclDefinition> {
  constructor(tenant?: string) {
    super("acls", tenant);
  }

  /** Stores the draft and lists it as saved in one transaction, so that no purge can come between. */
  async saveAcl(localRef: string, data: AclDefinition): Promise<string> {
    const transaction = (await this.openConnection()).transaction(["acls", "registry"], "readwrite");
    const registry = transaction.objectStore("registry");
    const saved: string[] = (await registry.get(SAVED_ACLS_KEY))?.data ?? [];
    await Promise.all([
      transaction.objectStore("acls").put({ localRef, data }),
      registry.put({ localRef: SAVED_ACLS_KEY, data: [...new Set([...saved, localRef])] }),
      transaction.done,
    ]);
    return localRef;
  }

  async updateAcl(localRef: string, acl: AclDefinition): Promise<string> {
    return (await this.modifyAcl(localRef, () => acl)).localRef;
  }

  modifyAcl(localRef: string, change: (draft: AclDefinition) => AclDefinition): Promise<AclRecord> {
    return this.modify(localRef, (draft) => change(requireAcl(draft, localRef)));
  }

  async getAcl(localRef: string): Promise<AclRecord> {
    return { localRef, data: requireAcl((await this.get(localRef))?.data, localRef) };
  }

  getAllAcls(): Promise<AclRecord[]> {
    return this.getAll();
  }

  /** Deletes the drafts that are neither listed as saved nor used by a form draft. */
  async clearAclsOnLoad(): Promise<void> {
    const transaction = (await this.openConnection()).transaction(["acls", "forms", "registry"], "readwrite");
    const [acls, registry] = [transaction.objectStore("acls"), transaction.objectStore("registry")];
    const keys = await acls.getAllKeys();
    const saved: string[] = (await registry.get(SAVED_ACLS_KEY))?.data ?? [];
    const used = (await transaction.objectStore("forms").getAll()).map(({ data }) => data.aclId);
    const kept = new Set([...saved, ...used]);
    await Promise.all([
      registry.put({ localRef: SAVED_ACLS_KEY, data: saved.filter((key) => keys.includes(key)) }),
      ...keys.filter((key) => !kept.has(key)).map((key) => acls.delete(key)),
      transaction.done,
    ]);
  }
}

function requireAcl(acl: AclDefinition | undefined, reference: string): AclDefinition {
  if (!acl) throw new Error(`No ACL found with the reference ${reference}`);
  return acl;
}
