import { notesIn } from "../language/import-note.ts";
import { recordOf } from "../model/json-value.ts";
import type { Model } from "../model/model.ts";
import { faultInExpressions } from "./expression.ts";
import { call, type Finding, nameInSentence } from "./finding.ts";
import { isFlow } from "./flow-rules.ts";
import { textOf } from "./property.ts";

/** A process or case needs an id to be deployed and started. */
export function* findWrongKey(
  { properties }: Model,
  subject: "process" | "case" = "process",
): Iterable<Finding> {
  const id = textOf(properties, `${subject}_id`);
  const label = subject === "case" ? "Case id" : "Process id";
  if (!id) {
    yield {
      problem: `${subject.toUpperCase()}_ID_MISSING`,
      text: `The ${subject} has no id. Enter one under ${label}.`,
    };
  } else if (!/^[\p{L}_][\p{L}\p{N}_.-]*$/u.test(id)) {
    yield {
      problem: `${subject.toUpperCase()}_ID_INVALID`,
      text: `The ${subject} id “${id}” has characters that aren't allowed. Begin with a letter, and use letters, digits, "_", "-" and ".".`,
    };
  }
}

/** Reminds of what an import changed, until the user deletes the note. */
export function* findReplaced({ shapes }: Model): Iterable<Finding> {
  for (const shape of shapes) {
    for (const note of notesIn(textOf(shape.properties, "documentation"))) {
      yield {
        shape,
        problem: "ELEMENT_REPLACED",
        isWarning: true,
        text: `${call(shape)} ${note.replace(/^./, (first) => first.toLowerCase())} in the imported file. Check that it does what you want, then delete the note from its documentation.`,
      };
    }
  }
}

/** These properties aren't expressions, even if they contain expression syntax. */
const texts = /^(name|text|documentation|script|.*listeners)$/;

export function* findWrongExpressions({ shapes }: Model): Iterable<Finding> {
  for (const shape of shapes) {
    for (const [name, value] of Object.entries(shape.properties)) {
      if (texts.test(name) || isFlow(shape)) continue;
      const fault = faultIn(recordOf(value));
      if (fault) {
        yield {
          shape,
          problem: "EXPRESSION_INVALID",
          text: `An expression of ${nameInSentence(shape)} is wrong: ${fault}.`,
        };
      }
    }
  }
}

/** The first fault in the texts of a value, at any depth. A secret isn't quoted. */
function faultIn(value: unknown): string | undefined {
  if (typeof value === "string") return faultInExpressions(value);
  for (const [name, member] of Object.entries(value ?? {})) {
    const fault = faultIn(member);
    if (fault && ["clientSecret", "password"].includes(name)) return `the one in its ${name} can't be read`;
    if (fault) return fault;
  }
  return undefined;
}
