import type { ComponentType, ReactNode } from "react";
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

/** For the element around what opens such dialogs: loads their code as soon as the user gets there. */
export function preloads(load: () => Promise<unknown>) {
  const start = () => {
    // The dialog reports a failure.
    load().catch(() => {});
  };
  return { onPointerEnter: start, onFocus: start };
}

function OnDemand({ load, props }: Props) {
  const code = useLoad(async () => success(await load()));
  if (code.status === "ready") return <code.data {...props} />;
  if (code.status === "loading") return null;
  return (
    <Dialog title="Can't be opened" size="small" onClose={props.onClose}>
      <LoadStatus load={code} loadingText="Loading" failedText="The dialog couldn't be loaded." />
    </Dialog>
  );
}
