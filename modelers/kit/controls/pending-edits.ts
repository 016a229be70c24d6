import { createContext } from "react";

/** Tracks text that was typed into a `TextField` and isn't committed yet because the field still has the focus. */
export class PendingEdits {
  readonly #commits = new Set<() => void>();

  /** @returns unregisters */
  register(commit: () => void): () => void {
    this.#commits.add(commit);
    return () => this.#commits.delete(commit);
  }

  /** Call before running a command or handing out the model. */
  commit(): void {
    for (const commit of this.#commits) commit();
  }
}

export const PendingEditsContext = createContext<PendingEdits | undefined>(undefined);
