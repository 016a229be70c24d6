import { Problem } from "#sandbox/models/expressions";
import { isOn, type Properties, rowsOf, textOf } from "../model/properties.ts";
import type { Behavior } from "./behavior.ts";
import { throwError } from "./events.ts";

/** Evaluates an expression. Classes exist in the real engine alone. */
export const serviceTask: Behavior = {
  enter(visit) {
    const className = visit.text("classname") || visit.text("delegateexpression");
    if (className) throw new Problem(`The sandbox has no class ${className}`);
    if (!visit.text("expression")) throw new Problem("The step has no expression to evaluate");
    try {
      visit.keep(visit.value("expression"));
    } catch (error) {
      const code = error instanceof Problem && mappedErrorCode(visit.element.properties);
      if (!code) throw error;
      return throwError(visit, code);
    }
    if (visit.isOn("servicetasktriggerable")) visit.wait({ for: "trigger" });
    else visit.done();
  },
};

/** A failed expression counts as a runtime exception of a class of its own, which only these include. */
const superclasses = /(^|\.)(RuntimeException|Exception|Throwable)$/;

/** The error code that the step's exception mappings give a failed expression. A mapping without a class is the default. */
function mappedErrorCode(properties: Properties): string {
  const mappings = rowsOf(properties, "exceptions", "exceptions").filter((row) => textOf(row, "code"));
  const mapping =
    mappings.find((row) => isOn(row, "children") && superclasses.test(textOf(row, "class"))) ??
    mappings.find((row) => textOf(row, "class") === "");
  return mapping ? textOf(mapping, "code") : "";
}

/** For steps whose service doesn't exist here. */
export const missing = (what: string): Behavior => ({
  enter() {
    throw new Problem(`The sandbox has no ${what}`);
  },
});
