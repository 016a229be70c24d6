/** Which drafts are in use, and so must not be deleted. */
import type { FormDefinition } from "#forms/definition";
import { IndexedDbStore } from "./database.ts";

/** The record of the table "registry" that lists the references of saved ACL drafts. */
export const SAVED_ACLS_KEY = "saved_acls";

/** Host element ids to the references of the drafts that their designers show. It ends with the page. */
const designerForms = new Map<string, string>();

const forms = new IndexedDbStore<FormDefinition>("forms");

export const DraftRegistry = {
  /** Replaces the draft that the host showed before. */
  addDesignerForm(localRef: string, hostId: string): void {
    designerForms.set(hostId, localRef);
  },

  removeDesignerForm(hostId: string): void {
    designerForms.delete(hostId);
  },

  /** The id of the host element whose designer shows the draft. */
  isDesignerForm(localRef: string): string | undefined {
    return [...designerForms].find(([, shown]) => shown === localRef)?.[0];
  },

  /** Read from the form drafts themselves, so that it follows every change and deletion of one. */
  async isAclInUse(aclRef: string): Promise<boolean> {
    return (await forms.getAll()).some(({ data }) => data.aclId === aclRef);
  },
};
