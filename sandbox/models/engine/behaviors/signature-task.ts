import type { StepContext } from "../execution/step-context.ts";
import { rowsOf } from "../model/properties.ts";
import { authenticationOf } from "./authentication.ts";
import type { Behavior } from "./behavior.ts";

/** The fields that an operation reads. A model may keep values in the others, which must not be evaluated. */
const fieldsByOperation = new Map([
  ["getdocument", "documentid"],
  ["getsignature", "signatureid"],
  [
    "createdocument",
    "filefromurl filename filecontent docname linkexpiredays autoexpiredays autodeletedays eventscallbackurl externalid",
  ],
  ["deletedocument", "documentid"],
  ["sendforsignature", "documenturl subject message"],
]);

const switches = ["isbase64filecontent", "forcedelete", "signaturetriggerable"];

/** Calls the signature service. A triggerable request then waits until the service reports its end. */
export const signatureTask: Behavior = {
  enter(visit) {
    const operation = visit.text("signatureoperation");
    const used = fieldsByOperation.get(operation)?.split(" ") ?? [];
    visit.order({
      type: "signature",
      fields: {
        operation,
        resultVariable: visit.text("responsevariablename"),
        ...Object.fromEntries(used.map((key) => [key, visit.filled(key)])),
        ...Object.fromEntries(switches.map((key) => [key, visit.isOn(key) ? "true" : ""])),
      },
      signers: operation === "sendforsignature" ? signersOf(visit) : [],
      authentication: authenticationOf(visit),
    });
  },
  resume(visit, { value }) {
    visit.keep(value);
    const isOpenRequest =
      visit.text("signatureoperation") === "sendforsignature" && Object(value).status === "se";
    if (isOpenRequest && visit.isOn("signaturetriggerable")) visit.wait({ for: "trigger" });
    else visit.done();
  },
};

/** The signers that the step lists, or those of the variable that it names. */
function signersOf(visit: StepContext): Record<string, unknown>[] {
  if (visit.text("signaturesigners").startsWith("${")) {
    return rowsOf({ signers: visit.value("signaturesigners") }, "signers", "signers");
  }
  return rowsOf(visit.element.properties, "signaturesigners", "signers").map((row) =>
    Object.fromEntries(
      Object.entries(row).map(([key, value]) => [
        key,
        typeof value === "string" ? visit.filled(key, row) : value,
      ]),
    ),
  );
}
