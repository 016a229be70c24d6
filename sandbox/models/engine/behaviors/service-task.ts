import { Problem } from "#sandbox/models/expressions";
import type { Behavior } from "./behavior.ts";

/** Evaluates an expression. Classes exist in the real engine alone. */
export const serviceTask: Behavior = {
  enter(visit) {
    const className = visit.text("classname") || visit.text("delegateexpression");
    if (className) throw new Problem(`The sandbox has no class ${className}`);
    if (!visit.text("expression")) throw new Problem("The step has no expression to evaluate");
    visit.keep(visit.value("expression"));
    if (visit.isOn("servicetasktriggerable")) visit.wait({ for: "trigger" });
    else visit.done();
  },
};

/** For steps whose service doesn't exist here. */
export const missing = (what: string): Behavior => ({
  enter() {
    throw new Problem(`The sandbox has no ${what}`);
  },
});
