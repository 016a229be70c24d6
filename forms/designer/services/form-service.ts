import type { FormDocument } from "../document/index.ts";

/** The base of the services over the edited form. Most of their operations are functions of `document/`. */
export class FormService {
  readonly form: FormDocument;

  constructor(form: FormDocument) {
    this.form = form;
  }

  /** The operation on this service's form. */
  protected bind<Arguments extends unknown[], Result>(
    operation: (form: FormDocument, ...args: Arguments) => Result,
  ): (...args: Arguments) => Result {
    return (...args) => operation(this.form, ...args);
  }
}
