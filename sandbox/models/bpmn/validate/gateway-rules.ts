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

/** A parallel gateway waits for all its flows, also for one that only it can lead to. */
export function* findEndlessWaits({ shapes }: Model): Iterable<Finding> {
  for (const shape of shapes.filter(({ kind }) => kind === "ParallelGateway")) {
    const back = shape.incoming.find(({ source }) => source && beginsBehind(shape, source));
    if (!back?.source) continue;
    yield {
      shape,
      problem: "ENDLESS_WAIT",
      text: `${call(shape)} waits for all its flows, and the one from ${nameInSentence(back.source)} can't come before it has led on. Put an exclusive gateway in front of it, and lead that flow there.`,
    };
  }
}

/** Whether all paths to a step lead through the gateway. */
function beginsBehind(gateway: Shape, step: Shape): boolean {
  const steps = new Set([step]);
  for (const each of steps) {
    if (each === gateway) continue;
    const before = each.host ? [each.host] : each.incoming.filter(isFlow).map(({ source }) => source);
    if (before.length === 0) return false;
    for (const one of before) if (one) steps.add(one);
  }
  return steps.has(gateway);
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
