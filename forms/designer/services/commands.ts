export type CommandId =
  | "undo"
  | "redo"
  | "cut"
  | "copy"
  | "paste"
  | "delete"
  | "addTemplate"
  | "saveTemplate"
  | "saveLayoutTemplate"
  | "preview";

export interface Command {
  canRun(): boolean;
  run(): unknown;
}

/** The actions that toolbar and keyboard share. Whoever carries one out registers it. */
export class Commands extends EventTarget {
  readonly #commands = new Map<CommandId, Command>();

  register(id: CommandId, command: Command, signal: AbortSignal): void {
    this.#commands.set(id, command);
    signal.addEventListener("abort", () => this.#commands.delete(id));
    this.notifyChanged();
  }

  canRun(id: CommandId): boolean {
    return this.#commands.get(id)?.canRun() ?? false;
  }

  async run(id: CommandId): Promise<void> {
    if (!this.canRun(id)) return;
    await this.#commands.get(id)?.run();
    this.notifyChanged();
  }

  /** Raises "change". The designer calls it after changes of the selection and of the design. */
  notifyChanged(): void {
    this.dispatchEvent(new Event("change"));
  }
}
