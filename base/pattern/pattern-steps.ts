import parser, { type AstNode, type Features } from "regjsparser";

type Node = AstNode<Required<Features>>;
type NodeOf<Type extends Node["type"]> = Extract<Node, { type: Type }>;

/** What a pattern does, one step after the other. */
export type Step =
  /** Takes from `min` to `max` characters, as many as possible unless it is lazy. */
  | {
      does: "take";
      fits(character: string): boolean;
      isBackward: boolean;
      min: number;
      max: number;
      isLazy: boolean;
    }
  | { does: "check"; holds(text: string, at: number): boolean }
  /** Goes on at one of several steps, the first that leads to a match. */
  | { does: "go"; to: number[] }
  | { does: "mark"; mark: number }
  /** Each repetition forgets the marks of the one before. */
  | { does: "forget"; from: number; to: number }
  /** The steps up to `end`, which ends them, have to match here, or must not. */
  | { does: "look"; isNegative: boolean; end: number }
  /** Takes what a group has matched. */
  | { does: "copy"; group: number; isBackward: boolean; ignoresCase: boolean }
  | { does: "end" };

export interface Program {
  steps: Step[];
  /** The name of each group; the whole match is the first one. */
  groups: (string | undefined)[];
}

/** A pattern, or its use on a text, needs more than its share of time. */
export class PatternLimit extends Error {}

const features = {
  lookbehind: true,
  namedGroups: true,
  unicodePropertyEscape: true,
  modifiers: true,
} as const;

/** Groups with a number of repetitions are written out so often. */
const mostSteps = 20_000;

export function stepsOf({ source, flags }: RegExp): Program {
  if (source.length > mostSteps) throw new PatternLimit("The pattern is too large.");
  const writer = new StepWriter(parser.parse(source, flags.replace(/[dgy]/g, ""), features) as Node, flags);
  return { steps: writer.steps, groups: [undefined, ...writer.groups.map((group) => group.name?.value)] };
}

type Capture = Extract<NodeOf<"group">, { behavior: "normal" }>;

class StepWriter {
  readonly steps: Step[] = [];
  readonly groups: Capture[] = [];
  /** How many groups there are before each node, and up to its end. */
  readonly #groupsAt = new Map<Node, [from: number, to: number]>();
  #written = 0;
  /** Inside of a look behind, the text is read from its end. */
  #isBackward = false;
  #flags: string;

  constructor(root: Node, flags: string) {
    this.#findGroups(root);
    this.#flags = flags;
    this.#add(root);
    this.#push({ does: "end" });
  }

  #findGroups(node: Node): void {
    const from = this.groups.length;
    if (node.type === "group" && node.behavior === "normal") this.groups.push(node);
    if ("body" in node && node.type !== "characterClass")
      for (const part of node.body) this.#findGroups(part);
    this.#groupsAt.set(node, [from, this.groups.length]);
  }

  #push<Added extends Step>(step: Added): Added {
    this.steps.push(step);
    return step;
  }

  #addAll(nodes: readonly Node[]): void {
    for (const node of this.#isBackward ? nodes.toReversed() : nodes) this.#add(node);
  }

  #add(node: Node): void {
    // Some parts need no step, such as an empty group, and would be written out for ever.
    if (++this.#written > mostSteps || this.steps.length > mostSteps)
      throw new PatternLimit("The pattern is too large.");
    if (node.type === "alternative") this.#addAll(node.body);
    else if (node.type === "disjunction") this.#addChoice(node);
    else if (node.type === "group") this.#addGroup(node);
    else if (node.type === "quantifier") this.#addRepetition(node);
    else if (node.type === "anchor") this.#push({ does: "check", holds: this.#anchor(node) });
    else if (node.type === "reference") this.#addReference(node);
    else this.#take(node.raw, 1, 1);
  }

  #addChoice({ body }: NodeOf<"disjunction">): void {
    const choice = this.#push({ does: "go", to: [] as number[] });
    const ends = body.map((option) => {
      choice.to.push(this.steps.length);
      this.#add(option);
      return this.#push({ does: "go", to: [] as number[] });
    });
    for (const end of ends) end.to.push(this.steps.length);
  }

  #addGroup(group: NodeOf<"group">): void {
    const { behavior, body } = group;
    if (behavior === "normal") {
      const [before = 0] = this.#groupsAt.get(group) ?? [];
      const start = 2 * (before + 1);
      const [first, last] = this.#isBackward ? [start + 1, start] : [start, start + 1];
      this.#push({ does: "mark", mark: first });
      this.#addAll(body);
      this.#push({ does: "mark", mark: last });
      return;
    }
    const [isBackward, flags] = [this.#isBackward, this.#flags];
    if (behavior === "ignore") {
      const { enabling = "", disabling = "" } = group.modifierFlags ?? {};
      this.#flags = [...flags].filter((flag) => !disabling.includes(flag)).join("") + enabling;
      this.#addAll(body);
    } else {
      const look = this.#push({ does: "look", isNegative: behavior.startsWith("negative"), end: 0 });
      this.#isBackward = /behind$/i.test(behavior);
      this.#addAll(body);
      look.end = this.steps.length;
      this.#push({ does: "end" });
    }
    [this.#isBackward, this.#flags] = [isBackward, flags];
  }

  #addRepetition({ body: [node], min, max = Number.POSITIVE_INFINITY, greedy }: NodeOf<"quantifier">): void {
    const isCharacter = !["group", "reference"].includes(node.type);
    if (isCharacter && max < Number.POSITIVE_INFINITY) {
      this.#take(node.raw, min, max, !greedy);
      return;
    }

    const [first, end] = this.#groupsAt.get(node) ?? [0, 0];
    const addOnce = () => {
      if (end > first) this.#push({ does: "forget", from: 2 * (first + 1), to: 2 * (end + 1) });
      this.#add(node);
    };
    const addOptional = () => {
      const choice = this.#push({ does: "go", to: [this.steps.length + 1] });
      addOnce();
      return choice;
    };
    if (isCharacter && min > 0) this.#take(node.raw, min, min);
    else for (let count = 0; count < min; count++) addOnce();

    const choices: { to: number[] }[] = [];
    if (max === Number.POSITIVE_INFINITY) {
      const head = this.steps.length;
      choices.push(addOptional());
      this.#push({ does: "go", to: [head] });
    } else for (let count = min; count < max; count++) choices.push(addOptional());
    for (const { to } of choices) {
      to.push(this.steps.length);
      if (!greedy) to.reverse();
    }
  }

  #addReference({ matchIndex, name }: NodeOf<"reference">): void {
    const group = matchIndex ?? this.groups.findIndex((one) => one.name?.value === name?.value) + 1;
    const ignoresCase = this.#flags.includes("i");
    this.#push({ does: "copy", group, isBackward: this.#isBackward, ignoresCase });
  }

  /** The browser itself says which characters fit. */
  #take(raw: string, min: number, max: number, isLazy = false): void {
    const one = new RegExp(`^(?:${raw})$`, this.#flags.replace(/[dgmy]/g, ""));
    const known = new Map<string, boolean>();
    const fits = (character: string) => {
      const answer = known.get(character) ?? one.test(character);
      known.set(character, answer);
      return answer;
    };
    this.#push({ does: "take", fits, isBackward: this.#isBackward, min, max, isLazy });
  }

  #anchor({ kind }: NodeOf<"anchor">): (text: string, at: number) => boolean {
    const isMultiline = this.#flags.includes("m");
    const isLineEnd = (character = "") => isMultiline && /^[\n\r\u2028\u2029]$/.test(character);
    if (kind === "start") return (text, at) => at === 0 || isLineEnd(text[at - 1]);
    if (kind === "end") return (text, at) => at === text.length || isLineEnd(text[at]);
    const letter = new RegExp("^\\w$", this.#flags.replace(/[^iu]/g, ""));
    const isBoundary = (text: string, at: number) =>
      letter.test(text[at - 1] ?? "") !== letter.test(text[at] ?? "");
    return kind === "boundary" ? isBoundary : (text, at) => !isBoundary(text, at);
  }
}
