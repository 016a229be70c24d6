import type { Editor } from "./editor.ts";

/** A part of the editor's behaviour that stands on its own. */
export interface Plugin<Service = unknown> {
  /** The name by which modelers know it. */
  readonly name: string;
  /** Runs only with the stencil set of this namespace. */
  readonly requires?: string;
  /**
   * Registers listeners and commands. What it gives back, others get from `editor.service`. Everything it opens
   * ends with the editor's signal.
   */
  start(editor: Editor): Service;
}
