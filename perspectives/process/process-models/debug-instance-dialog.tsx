/*
 * Lets the user pick a process instance and passes it to openInstanceModel, which opens its model
 * in the debugger. The dialog closes only once that has worked.
 */
import { BugIcon } from "@phosphor-icons/react";
import { InstancePicker } from "#perspectives/process/instances";
import { type ProcessInstance, processFamily } from "#perspectives/process/services";
import { notify } from "#shell/context";
import { DialogFrame } from "#shell/widgets";
import { openInstanceModel } from "./debug-instance.ts";

/** Chooses the running instance from whose state a debug run goes on. */
export default function DebugInstanceDialog({ onClose }: { onClose(): void }) {
  const debug = async (instance: ProcessInstance) => {
    const opened = await openInstanceModel(instance);
    // False means that a later pick has overtaken this one. Then this call leaves the dialog
    // alone, and the later one decides whether it closes.
    if (opened.ok) return opened.data && onClose();
    // The dialog stays open after a failure, so another instance can be picked.
    notify("error", `The instance can't be debugged.|${opened.reason}`);
  };
  return (
    <DialogFrame open width="large" title="Debug running instance" hasEntries={false} onClose={onClose}>
      <p>
        The debugger works on a copy of the instance's variables and doesn't change the instance. Its steps
        are real: an HTTP task calls its service, and a mail task sends its mail.
      </p>
      <InstancePicker family={processFamily} select={{ label: "Debug", icon: BugIcon, run: debug }} />
    </DialogFrame>
  );
}
