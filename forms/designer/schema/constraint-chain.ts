/** A constraint as a chain of slots: which types flow along it, what may stand in a slot, and when it is complete. */
import { newHexId } from "#base/id";
import { ComponentType, QV_EXPRESSION_KEYS as Key } from "#forms/definition";
import { ROW_ID } from "#forms/protocol";
import {
  type ExpressionConfig,
  ExpressionDataType,
  FALLBACK_DATA_TYPE,
  followUpConditionKeys,
} from "./expression-table.ts";

/** A condition, function, system value or property that a slot can hold. */
export interface ComponentModel extends ExpressionConfig {
  id: string;
  /** The expression key, or the property's path. */
  value: string;
  text: string;
  tooltip: string;
  /** A property that is masked, or isn't on the canvas, can't be read. */
  isUnavailable?: boolean;
  /** Marks a property that a constraint may not use any more. */
  class?: string;
}

export interface ComponentRow {
  [ROW_ID]: string;
  /** What flows into the slot; for a list, the type of its entries. */
  dataType: ExpressionDataType;
  allowUserInput: boolean;
  /** The slot holds a list of constants. */
  isRepeating: boolean;
  /** The id of a component model, or a constant. */
  component: unknown;
}

export interface ConstraintRow {
  [ROW_ID]: string;
  /** Its key in the stored property. Copies of a property share it, and a handwritten one may have points. */
  constraintId: string;
  /** The path of the constrained property. */
  name: string;
  components: ComponentRow[];
}

const { ARRAY, INHERIT, DATE, DATETIME } = ExpressionDataType;
const { CONDITION, FUNCTION, PROPERTY, SYSTEM } = ComponentType;

export function createComponentRow(
  dataType: ExpressionDataType,
  allowUserInput = false,
  isRepeating = false,
  component: unknown = isRepeating ? [""] : "",
): ComponentRow {
  return { [ROW_ID]: newHexId(), dataType, allowUserInput, isRepeating, component };
}

/** Nothing is chosen or typed yet. */
export const isEmptyConstantComponent = (component: unknown): boolean =>
  [component].flat().every((entry) => entry === "" || entry === null || entry === undefined);

/** Reads and changes the slots of one constraint row. */
export class ConstraintChain {
  readonly #slots: ComponentRow[];
  readonly #findModel: (component: unknown) => ComponentModel | undefined;

  constructor(row: ConstraintRow, findModel: (component: unknown) => ComponentModel | undefined) {
    this.#slots = row.components;
    this.#findModel = findModel;
  }

  /** Nothing for a constant. */
  modelAt(index: number): ComponentModel | undefined {
    return this.#findModel(this.#slots[index]?.component);
  }

  /** The type that flows into a slot. */
  getPreviousConcreteDataType(index: number): ExpressionDataType {
    return index > 0
      ? this.getComponentOutputDataType(index - 1)
      : (this.#slots[0]?.dataType ?? FALLBACK_DATA_TYPE);
  }

  getComponentOutputDataType(index: number): ExpressionDataType {
    const output = this.modelAt(index)?.outputDataType ?? this.#slots[index]?.dataType ?? FALLBACK_DATA_TYPE;
    return output === INHERIT || output === ARRAY ? this.getPreviousConcreteDataType(index) : output;
  }

  /** Whether a slot before `index` holds a condition. */
  constraintAlreadyHasCondition(index: number): boolean {
    return this.#modelsBefore(index).some((model) => model?.type === CONDITION);
  }

  /** Whether `candidate`, which accepts the slot's type, may follow what stands before the slot. */
  admits(index: number, candidate: ComponentModel): boolean {
    const { type, value, outputDataType } = candidate;
    const previous = this.modelAt(index - 1);
    const isFollowUp = type === CONDITION && followUpConditionKeys.includes(value);
    const isKey = (key: string) => type !== PROPERTY && value === key;
    const isListed = (keys?: readonly string[]) => keys?.some(isKey);
    if (type === CONDITION && !isFollowUp && this.constraintAlreadyHasCondition(index)) return false;

    if (!previous || previous.type === SYSTEM || previous.type === PROPERTY) {
      if (type === PROPERTY || type === SYSTEM || isFollowUp || isKey(Key.IGNORE_CASE)) return false;
      const keepsType =
        outputDataType === INHERIT || outputDataType === this.getPreviousConcreteDataType(index - 1);
      return type !== FUNCTION || index === 0 || keepsType;
    }
    if (
      isFollowUp &&
      this.#modelsBefore(index).some((model) => model?.type === FUNCTION && model.value === Key.COUNT)
    )
      return false;
    if (candidate.id === previous.id || isListed(previous.forceExcludeKeys)) return false;
    if (isKey(Key.ALL_OF)) return previous.value === Key.CONTAINS;
    if (isListed(previous.forceIncludeKeys)) return true;
    if (previous.supportedComponentTypes?.includes(type) === false) return false;
    return type !== FUNCTION || previous.type !== FUNCTION || this.#continuesFunction(index, candidate);
  }

  /** Whether a function takes what the one before it was given, and gives what the chain's condition compares. */
  #continuesFunction(index: number, { outputDataType, applicableDataTypes }: ComponentModel): boolean {
    if (outputDataType === INHERIT) return true;
    const condition = this.#modelsBefore(index).findIndex((model) => model?.type === CONDITION);
    if (condition >= 0 && this.#slots[condition]?.dataType !== outputDataType) return false;
    return applicableDataTypes.includes(this.getPreviousConcreteDataType(index - 1));
  }

  /** Whether no further slot is to be offered. */
  isConstraintComplete(): boolean {
    const index = this.#slots.length - 1;
    const last = this.#slots[index];
    const model = this.modelAt(index);
    if (!last || last.isRepeating) return last !== undefined;
    if (!model) return !isEmptyConstantComponent(last.component) && this.constraintAlreadyHasCondition(index);
    if (model.type === PROPERTY || model.type === SYSTEM)
      return model.outputDataType === DATE || model.outputDataType === DATETIME;
    const kinds = model.supportedComponentTypes;
    if (!kinds) return !model.allowUserInput;
    return this.constraintAlreadyHasCondition(index) && kinds.length === 1 && kinds[0] === CONDITION;
  }

  /** The empty slot that has to be filled before the chain is a test, or -1. The one after an operand is optional. */
  findMissingComponent(): number {
    return this.#slots.findIndex(
      ({ component, allowUserInput }, index) =>
        isEmptyConstantComponent(component) && (allowUserInput || !this.constraintAlreadyHasCondition(index)),
    );
  }

  createFollowUpComponentRow(index: number): ComponentRow {
    const model = this.modelAt(index);
    return createComponentRow(
      this.getComponentOutputDataType(index),
      model?.allowUserInput,
      model?.outputDataType === ARRAY,
    );
  }

  /** After the slot has got its new value: cuts off what that makes wrong, and offers the next slot. */
  updateConstraints(index: number, oldValue: unknown): void {
    const slot = this.#slots[index];
    if (!slot) return;
    if (this.#invalidatesRest(index, slot, oldValue)) this.#slots.length = index + 1;
    if (index === this.#slots.length - 1) this.appendFollowUp();
  }

  /** Unless the chain is complete or ends in an empty slot. */
  appendFollowUp(): void {
    if (isEmptyConstantComponent(this.#slots.at(-1)?.component) || this.isConstraintComplete()) return;
    this.#slots.push(this.createFollowUpComponentRow(this.#slots.length - 1));
  }

  #invalidatesRest(index: number, slot: ComponentRow, oldValue: unknown): boolean {
    const next = this.#slots[index + 1];
    if (!next) return false;
    if (isEmptyConstantComponent(oldValue) || isEmptyConstantComponent(slot.component)) return true;
    const [before, after] = [this.#findModel(oldValue), this.modelAt(index)];
    if (before && after)
      return before.outputDataType !== after.outputDataType || before.allowUserInput !== after.allowUserInput;
    const model = before ?? after;
    if (!model) return false;
    return model.outputDataType !== slot.dataType || model.allowUserInput !== next.allowUserInput;
  }

  #modelsBefore(index: number): (ComponentModel | undefined)[] {
    return this.#slots.slice(0, index).map(({ component }) => this.#findModel(component));
  }
}
