/** Which drafts the designers of this page show. */

/** By the id of the host element. */
const designerForms = new Map<string, { localRef: string; unlock?(): void }>();

export const DraftRegistry = {
  /** @param unlock gives up the draft's lock, when the entry is removed */
  addDesignerForm(localRef: string, hostId: string, unlock?: () => void): void {
    designerForms.set(hostId, { localRef, unlock });
  },

  removeDesignerForm(hostId: string): void {
    designerForms.get(hostId)?.unlock?.();
    designerForms.delete(hostId);
  },

  /** The id of the host element whose designer shows the draft. */
  isDesignerForm(localRef: string): string | undefined {
    return [...designerForms].find(([, shown]) => shown.localRef === localRef)?.[0];
  },
};
