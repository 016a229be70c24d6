import { deepCopy, type FormDefinition } from "#forms/definition";
import type { ContextWith } from "../services/index.ts";

/** Turns the many changes of one user action into one report of the whole form, and only when that differs. */
export class ChangeReporter {
  #timer: ReturnType<typeof setTimeout> | undefined;
  /** The content that the host has, as JSON text. */
  #reported = "";

  constructor(
    private readonly context: ContextWith<"commands" | "formClientAPIService">,
    private readonly report: (form: FormDefinition) => void,
  ) {}

  /** The host has the form as it is now. */
  reset(): void {
    this.cancel();
    this.#reported = JSON.stringify(this.context.formClientAPIService.setActiveForm()?.content);
  }

  schedule(): void {
    this.#timer ??= setTimeout(() => this.flush());
  }

  /** Makes a scheduled report at once. */
  flush(): void {
    if (this.#timer === undefined) return;
    this.cancel();
    this.context.commands.notifyChanged();
    const form = this.context.formClientAPIService.setActiveForm();
    const content = JSON.stringify(form?.content);
    if (!form || content === this.#reported) return;
    this.#reported = content;
    this.report(deepCopy(form));
  }

  cancel(): void {
    clearTimeout(this.#timer);
    this.#timer = undefined;
  }
}
