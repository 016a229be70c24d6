/*
 * Builds a mail from the mailtask properties of a step or listener, and raises a Problem if it has
 * no usable receiver. Bodies can be written in place or come from a variable.
 */
import { Problem } from "#sandbox/models/expressions";
import type { Properties } from "../model/properties.ts";
import type { Mail } from "../state/work.ts";
import type { StepContext } from "./step-context.ts";

/** The mail that a step or a listener describes. */
export function mailOf(visit: StepContext, properties: Properties): Mail {
  const field = (name: string) => visit.filled(`mailtask${name}`, properties);
  /** Names a variable that holds the text. */
  const variable = (name: string) => {
    // The property holds a variable's name, not the body. It is read only if the direct text or
    // html is empty; a missing variable gives an empty body.
    const key = visit.text(`mailtask${name}`, properties);
    return key ? String(visit.run.variable(visit.execution, key)?.value ?? "") : "";
  };
  const mail = {
    to: field("to"),
    from: field("from"),
    cc: field("cc"),
    bcc: field("bcc"),
    subject: field("subject"),
    text: field("text") || variable("textvar"),
    html: field("html") || variable("htmlvar"),
    headers: field("headers"),
    charset: field("charset"),
  };
  // A cc or bcc alone is enough, but a list of blanks doesn't count.
  const receivers = [mail.to, mail.cc, mail.bcc].filter((list) => list.trim());
  if (receivers.length === 0) throw new Problem("The mail has no receiver");
  // Such as the ID of a user.
  const unknown = receivers.find((list) => !list.includes("@"));
  if (unknown) throw new Problem(`${unknown} is no e-mail address`);
  return mail;
}
