import type { Model, Shape } from "../model/model.ts";
import { faultInExpressions, isExpression } from "./expression.ts";
import { call, type Finding, nameInSentence } from "./finding.ts";
import { isFlow } from "./flow-rules.ts";
import { adviceOn, unsetNamesIn } from "./names.ts";
import { conditionText, hasCondition, isOn } from "./property.ts";

const isDefault = ({ properties }: Shape): boolean => isOn(properties, "defaultflow");
const isConditional = ({ properties }: Shape): boolean => hasCondition(properties);

/** Gateways have the conditions that they need to choose a flow. */
export function* findMissingConditions({ shapes }: Model): Iterable<Finding> {
  for (const shape of shapes) {
    const flows = shape.outgoing.filter(isFlow);
    const name = call(shape);
    if (flows.filter(isDefault).length > 1) {
      yield {
        shape,
        problem: "SEVERAL_DEFAULT_FLOWS",
        text: `${name} has several default flows. Keep one, and give the others conditions.`,
      };
    } else if (["ExclusiveGateway", "InclusiveGateway"].includes(shape.kind) && flows.length > 1) {
      const open = flows.filter((flow) => !isDefault(flow) && !isConditional(flow));
      if (open.length > 0) {
        const ways = open.map(({ target }) => (target ? nameInSentence(target) : "nowhere")).join(", ");
        yield {
          shape,
          problem: "CONDITION_MISSING",
          text: `${name} can't decide whether to go to ${ways}. Give each of its flows a condition, or make one the default flow.`,
        };
      }
    }
    if (shape.kind === "EventBasedGateway") {
      const wrong = flows.find(({ target }) => target && !/^Catch|^ReceiveTask$/.test(target.kind));
      if (wrong?.target) {
        yield {
          shape,
          problem: "EVENT_EXPECTED",
          text: `${name} waits for events, but leads to ${nameInSentence(wrong.target)}. Put a catching event in between.`,
        };
      }
    }
  }
}

/** A parallel gateway waits for all its flows, also for one that only it can lead to, or that another gateway rules out. */
export function* findEndlessWaits({ shapes }: Model): Iterable<Finding> {
  const choices = shapes.filter(({ kind }) => kind === "ExclusiveGateway" || kind === "EventBasedGateway");
  for (const shape of shapes.filter(({ kind }) => kind === "ParallelGateway")) {
    const incoming = shape.incoming.filter(isFlow);
    const waits = `${call(shape)} waits for all its flows, `;
    const back = incoming.find((flow) => !isReachedWithout(shape, flow));
    const choice = choices.find((gateway) => choosesBetween(gateway, incoming));
    if (back?.source) {
      yield {
        shape,
        problem: "ENDLESS_WAIT",
        text: `${waits}and the one from ${nameInSentence(back.source)} can't come before it has led on. Put an exclusive gateway in front of it, and lead that flow there.`,
      };
    } else if (choice) {
      yield {
        shape,
        problem: "ENDLESS_WAIT",
        text: `${waits}but ${nameInSentence(choice)} chooses one of them. Make it an exclusive gateway.`,
      };
    }
  }
}

/** Whether two of the flows need different ways out of the gateway. */
function choosesBetween(gateway: Shape, flows: readonly Shape[]): boolean {
  const ways = gateway.outgoing.filter(isFlow);
  const needed = flows.flatMap((flow) => ways.find((way) => !isReachedWithout(way, flow)) ?? []);
  return new Set(needed).size > 1;
}

/** Whether a path leads through a flow that doesn't pass the barred step or flow. */
function isReachedWithout(barred: Shape, flow: Shape): boolean {
  const passed = new Set([flow]);
  for (const shape of passed) {
    if (shape === barred) continue;
    const before = [shape.source ?? shape.host ?? shape.incoming.filter(isFlow)].flat();
    if (before.length === 0) return true;
    for (const each of before) passed.add(each);
  }
  return false;
}

export function* findWrongConditions(model: Model): Iterable<Finding> {
  const unsetNames = unsetNamesIn(model);
  for (const shape of model.shapes.filter(isFlow)) {
    const condition = conditionText(shape.properties);
    if (!condition) continue;
    const { source, target } = shape;
    const name =
      source && target ? `from ${nameInSentence(source)} to ${nameInSentence(target)}` : call(shape);
    const fault = faultInExpressions(condition);
    if (fault) {
      yield {
        shape,
        problem: "CONDITION_INVALID",
        text: `The condition of the flow ${name} is wrong: ${fault}.`,
      };
    } else if (!isExpression(condition)) {
      yield {
        shape,
        problem: "CONDITION_INVALID",
        text: `The condition of the flow ${name} is plain text. Write it as an expression, such as \${amount > 100}.`,
      };
    } else if (isDefault(shape)) {
      yield {
        shape,
        problem: "DEFAULT_WITH_CONDITION",
        isWarning: true,
        text: `The flow ${name} is the default one, so its condition is ignored. Remove the condition, or the default mark.`,
      };
    } else {
      const [unset] = unsetNames(condition);
      if (!unset) continue;
      yield {
        shape,
        problem: "VARIABLE_UNSET",
        isWarning: true,
        text: `The condition of the flow ${name} needs the variable ${unset}, which no step of the process sets. ${adviceOn(model, unset)}`,
      };
    }
  }
}
