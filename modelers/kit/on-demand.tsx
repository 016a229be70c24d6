import { type ComponentType, type ReactNode, useEffect } from "react";
import { success } from "#base/result";
import { Dialog } from "./controls/dialog.tsx";
import { LoadStatus } from "./exchange/load-status.tsx";
import { useLoad } from "./use-load.ts";

interface Closable {
  onClose(): void;
}

interface Props {
  readonly props: Closable;
  load(): Promise<ComponentType<Closable>>;
}

/** A dialog whose code is loaded when it opens. It has the props of the component that `load` gives. */
export function dialogOnDemand<Component extends (props: never) => ReactNode>(
  load: () => Promise<Component>,
): Component;
export function dialogOnDemand(load: Props["load"]): ComponentType<Closable> {
  return (props) => <OnDemand load={load} props={props} />;
}

/** Milliseconds that the first picture has for itself. */
const preloadDelay = 1000;

/**
 * For what opens such dialogs: loads their code soon after it is shown. The user may work for hours, and by then the page
 * may be offline or an update may have replaced the files.
 */
export function usePreload(load: () => Promise<unknown>): void {
  useEffect(() => {
    // The dialog reports a failure.
    const timer = setTimeout(() => load().catch(() => {}), preloadDelay);
    return () => clearTimeout(timer);
  }, [load]);
}

/** An update may have replaced the files. */
const failedText =
  "The dialog couldn't be loaded. If trying again doesn't help, save your work and reload the page.";

/** It is modal from the start: until it shows, keys and clicks would change what the dialog is about. */
function OnDemand({ load, props }: Props) {
  const code = useLoad(async () => success(await load()));
  if (code.status === "ready") return <code.data {...props} />;
  const isLoading = code.status === "loading";
  return (
    <Dialog
      // For each state a new one, so that it takes the focus.
      key={code.status}
      title={isLoading ? "Opening" : "Can't be opened"}
      size="small"
      className={isLoading ? "dialog-loading" : undefined}
      onClose={props.onClose}
    >
      <LoadStatus load={code} loadingText="Loading" failedText={failedText} />
    </Dialog>
  );
}
