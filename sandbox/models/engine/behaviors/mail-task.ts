/*
 * Orders the mail that the step describes and goes on when it resumes.
 */
import { mailOf } from "../execution/mail.ts";
import type { Behavior } from "./behavior.ts";

export const mailTask: Behavior = {
  enter: (visit) => visit.order({ type: "mail", mail: mailOf(visit, visit.element.properties) }),
  resume: (visit) => visit.done(),
};
