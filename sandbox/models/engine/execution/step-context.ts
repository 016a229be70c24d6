import { holds, Problem, resolve } from "#sandbox/models/expressions";
import type { Element } from "../model/process.ts";
import { isOn, type Properties, textOf } from "../model/properties.ts";
import type { Execution } from "../state/instance.ts";
import type { Wait } from "../state/wait.ts";
import type { Work } from "../state/work.ts";
import type { VariableType } from "../variables/index.ts";
import { namesOf } from "./names.ts";
import type { Run } from "./run.ts";

/** The context that a step's behavior gets: the execution, the step's settings and the available actions. */
export class StepContext {
  readonly element: Element;

  constructor(
    readonly run: Run,
    readonly execution: Execution,
  ) {
    this.element = run.elementOf(execution);
  }

  /** A setting's raw value. */
  text(key: string, properties: Properties = this.element.properties): string {
    return textOf(properties, key);
  }

  isOn(key: string): boolean {
    return isOn(this.element.properties, key);
  }

  /** A setting with its expressions filled in; null where they give nothing. */
  value(key: string, properties: Properties = this.element.properties): unknown {
    return this.resolve(this.text(key, properties));
  }

  /** The same as text. */
  filled(key: string, properties: Properties = this.element.properties): string {
    const value = this.value(key, properties);
    if (value === null) return "";
    return typeof value === "object" ? JSON.stringify(value) : String(value);
  }

  resolve(text: string): unknown {
    return resolve(text, namesOf(this.run, this.execution));
  }

  holds(condition: string): boolean {
    return holds(condition, namesOf(this.run, this.execution));
  }

  /** A condition whose variables don't exist yet counts as false. */
  holdsYet(condition: string): boolean {
    try {
      return this.holds(condition);
    } catch (error) {
      if (!(error instanceof Problem)) throw error;
      return false;
    }
  }

  set(name: string, value: unknown, type?: VariableType): void {
    this.run.set(this.execution, name, value, type);
  }

  /** Puts a result into the variable that the step names for it. */
  keep(result: unknown): void {
    const name = this.text("responsevariablename");
    if (name) this.set(name, result);
  }

  wait(wait: Wait): void {
    this.run.wait(this.execution, wait);
  }

  /** Requests external work and waits. `resume` receives the result. */
  order(work: Work): void {
    this.wait({ for: "work", id: this.run.newId(), work });
  }

  /** Completes the step. */
  done(): void {
    this.run.go(this.execution, "ending");
  }
}
