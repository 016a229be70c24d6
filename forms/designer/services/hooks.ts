/** Lets several parts of the designer answer the hooks of one item manager. */
import type { ItemManager, ItemManagerHooks } from "#forms/items";

const sharedHooks = ["unsavedChangesCallback", "beforeOpenDropdownInterceptor"] as const;

/**
 * A hook hears of all items, and ignores those that aren't its own. Hooks run in the order of their registration
 * until one answers, so those that only observe return nothing.
 */
export interface DesignerHooks
  extends Required<Pick<ItemManagerHooks, (typeof sharedHooks)[number] | "afterValueChangeCallback">> {
  /** The form to be stored, or the undo history, may have changed. Runs many times for one user action. */
  designChanged(): void;
}

type HookName = keyof DesignerHooks;
type Arguments<Name extends HookName> = Parameters<DesignerHooks[Name]>;
type Answer<Name extends HookName> = Awaited<ReturnType<DesignerHooks[Name]>> | undefined;

export class HookRegistry {
  readonly #sets = new Set<Partial<DesignerHooks>>();

  constructor(manager: ItemManager) {
    for (const name of sharedHooks)
      Object.assign(manager, { [name]: (...args: Arguments<typeof name>) => this.ask(name, ...args) });
    // Every observer hears of a change, whatever the others return.
    manager.afterValueChangeCallback = (...change) => this.tell("afterValueChangeCallback", ...change);
  }

  add(hooks: Partial<DesignerHooks>, signal?: AbortSignal): void {
    if (signal?.aborted) return;
    this.#sets.add(hooks);
    signal?.addEventListener("abort", () => this.#sets.delete(hooks));
  }

  async ask<Name extends HookName>(name: Name, ...args: Arguments<Name>): Promise<Answer<Name>> {
    for (const hook of this.#get(name)) {
      const answer = await hook(...args);
      if (answer !== undefined) return answer as Answer<Name>;
    }
    return undefined;
  }

  /** Starts all hooks at once. */
  async tell<Name extends HookName>(name: Name, ...args: Arguments<Name>): Promise<void> {
    await Promise.all(this.#get(name).map((hook) => hook(...args)));
  }

  #get<Name extends HookName>(name: Name) {
    return [...this.#sets].flatMap((hooks) => hooks[name]?.bind(hooks) ?? []) as ((
      ...args: Arguments<Name>
    ) => unknown)[];
  }
}
