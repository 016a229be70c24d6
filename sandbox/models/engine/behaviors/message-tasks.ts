import { messageOf } from "../moves/triggers.ts";
import type { Behavior } from "./behavior.ts";

/** A task that names no message is only a picture of work. */
export const sendTask: Behavior = {
  enter(visit) {
    if (visit.text("messageref")) visit.run.events.push({ type: "message", name: messageOf(visit) });
    visit.done();
  },
};
