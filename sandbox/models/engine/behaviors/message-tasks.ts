import { messageOf } from "../execution/triggers.ts";
import type { Behavior } from "./behavior.ts";

/** A send task without a message does nothing. */
export const sendTask: Behavior = {
  enter(visit) {
    if (visit.text("messageref")) visit.run.events.push({ type: "message", name: messageOf(visit) });
    visit.done();
  },
};
