/*
 * Turns a flat list of components into one FEEL text in a single pass. The writer keeps a left
 * text, which starts as the value reference, and a list of pending texts that follow it.
 * Comparisons and plain operands join the pending list, while named functions, math and text tests
 * change the left text or the last pending one. Several steps also consume the components behind
 * the current one, so all methods share one reading position. At the end the left and pending
 * texts are joined with spaces.
 */
import {
  ComponentType,
  type ConstraintComponent,
  FEEL_FUNCTIONS,
  QV_EXPRESSION_KEYS as Key,
  mathOpSymbol,
  operatorOf,
  textTests,
} from "./components.ts";
import { formatOperand } from "./literals.ts";

/**
 * Writes any components from left to right, under FEEL's own precedence. Functions before the first
 * comparison act on `valueRef`; those after a comparison's operand act on that operand.
 */
export function buildSequentialExpression(
  components: readonly ConstraintComponent[],
  valueRef: string,
  dataType?: string,
): { expression: string } {
  return { expression: new SequentialWriter(components, valueRef, dataType).write() };
}

class SequentialWriter {
  readonly #unread: ConstraintComponent[];
  readonly #dataType: string | undefined;
  #left: string;
  /** The texts that follow the left one. */
  readonly #pending: string[] = [];
  #isConditionSeen = false;
  #isOperandLast = false;
  #lastRead: ConstraintComponent | undefined;

  constructor(components: readonly ConstraintComponent[], valueRef: string, dataType: string | undefined) {
    // A copy, because reading shifts components off this list and the caller's array must stay
    // whole.
    this.#unread = [...components];
    this.#left = valueRef;
    this.#dataType = dataType;
  }

  write(): string {
    while (this.#unread[0]) {
      // Taken before #skip(), which overwrites #lastRead. The component must be off the list
      // before its writer looks for an argument at the front.
      const previous = this.#lastRead;
      const component = this.#unread[0];
      this.#skip();
      if (component.type === ComponentType.FUNCTION) this.#writeFunction(component.value, previous);
      else if (component.type === ComponentType.CONDITION) this.#writeCondition(component.value);
      else this.#append(formatOperand(component, this.#dataType) ?? String(component.value), true);
    }
    return [this.#left, ...this.#pending].join(" ");
  }

  #writeFunction(key: unknown, previous: ConstraintComponent | undefined): void {
    const isOnOperand = this.#isConditionSeen && this.#isOperandLast;
    const symbol = mathOpSymbol(key);
    const name = FEEL_FUNCTIONS.get(key);
    if (key === Key.CONCATENATE) {
      if (isOnOperand) this.#append("+", false);
      else this.#left = [this.#left, ...this.#takePieces()].join(" + ");
    } else if (symbol) {
      const operand = this.#takeArgument() ?? "";
      // With a plus as symbol, x followed by + 2 and > 5 gives x + 2 > 5, since nothing is pending
      // yet. A later + 1 then turns the pending 5 into 5 + 1.
      const isOnPending = this.#pending.length > 0 && (isOnOperand || isArgument(previous));
      this.#rewrite(isOnPending, (text) => `${text} ${symbol} ${operand}`);
    } else if (name) this.#rewrite(isOnOperand, (text) => `${name}(${text})`);
    else this.#pending.push(String(key));
  }

  #writeCondition(key: unknown): void {
    // A text test with an argument wraps the left text as a call and leaves #isConditionSeen
    // alone, so later functions still act on the left text. Without one it is written between
    // operands like a comparison.
    const argument = textTests.includes(key) ? this.#takeArgument() : undefined;
    if (argument === undefined) {
      this.#append(operatorOf(key), false);
      this.#isConditionSeen = true;
    } else this.#left = `${operatorOf(key)}(${this.#left}, ${argument})`;
  }

  #append(text: string, isOperand: boolean): void {
    this.#pending.push(text);
    this.#isOperandLast = isOperand;
  }

  /** Changes the last pending text, or else the left one. */
  #rewrite(isOnPending: boolean, change: (text: string) => string): void {
    if (isOnPending) this.#append(change(this.#pending.pop() ?? ""), true);
    else this.#left = change(this.#left);
  }

  #takeArgument(): string | undefined {
    return isArgument(this.#unread[0]) ? formatOperand(this.#skip(), this.#dataType) : undefined;
  }

  /** The values that follow, each alone or as a constant behind its function. */
  #takePieces(): string[] {
    const pieces: string[] = [];
    for (;;) {
      const [next, afterNext] = this.#unread;
      const isCall = next?.type === ComponentType.FUNCTION && afterNext?.type === ComponentType.CONSTANT;
      const operand = formatOperand(isCall ? afterNext : next, this.#dataType);
      // Stops before anything is consumed, so the component that ends the list is still there for
      // write().
      if (operand === undefined) return pieces;
      const name = isCall ? FEEL_FUNCTIONS.get(this.#skip()?.value) : undefined;
      this.#skip();
      pieces.push(name ? `${name}(${operand})` : operand);
    }
  }

  #skip(): ConstraintComponent | undefined {
    this.#lastRead = this.#unread.shift();
    return this.#lastRead;
  }
}

function isArgument(component: ConstraintComponent | undefined): boolean {
  return component?.type === ComponentType.CONSTANT || component?.type === ComponentType.PROPERTY;
}
