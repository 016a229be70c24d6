import { type ComponentType, lazy, useState } from "react";
import { DialogFrame } from "../dialog/dialog-frame.tsx";
import { LoadStatus } from "./load-status.tsx";

type LoadCode<Props> = () => Promise<{ default: ComponentType<Props> }>;

interface FailureProps<Props> {
  props: Props;
  reason: string;
  retry(): void;
}

/**
 * A component whose code loads when it is first shown, as with React's `lazy`. If that fails, it says so in its place and
 * offers to try again, and the rest of the app stays.
 */
export const onDemand = <Props extends object>(load: LoadCode<Props>): ComponentType<Props> =>
  withRetry(load, ({ reason, retry }) => (
    <LoadStatus load={{ status: "failed", reason, reload: retry }} name="screen" />
  ));

/** The same for a dialog. */
export const onDemandDialog = <Props extends { onClose(): void }>(
  load: LoadCode<Props>,
): ComponentType<Props> =>
  withRetry(load, ({ props, reason, retry }) => (
    <DialogFrame
      open
      title="The dialog could not be loaded"
      width="small"
      onClose={props.onClose}
      main={{ label: "Try again", run: retry }}
    >
      {reason}
    </DialogFrame>
  ));

const hostAnswers = (): Promise<boolean> =>
  fetch("/icon.svg", { cache: "no-store" }).then(
    () => true,
    () => false,
  );

const noHost = "The app's own server doesn't answer.";
const noFile = "An update may have replaced its files. Save your work first: trying again reloads the page.";

function withRetry<Props extends object>(
  load: LoadCode<Props>,
  Failure: ComponentType<FailureProps<Props>>,
): ComponentType<Props> {
  // React keeps the outcome of a load, so each attempt is a component of its own.
  const attempt = () =>
    lazy<ComponentType<Omit<FailureProps<Props>, "reason">>>(async () => {
      // The browser never asks again for code that it couldn't get, so the host has to be there before.
      if (!(await hostAnswers())) return { default: (own) => <Failure {...own} reason={noHost} /> };
      try {
        const { default: Content } = await load();
        return { default: ({ props }) => <Content {...props} /> };
      } catch (error) {
        console.error(error);
        const reload = () => window.location.reload();
        return { default: ({ props }) => <Failure props={props} reason={noFile} retry={reload} /> };
      }
    });
  let latest = attempt();
  return function OnDemand(props: Props) {
    const [Content, setContent] = useState(() => latest);
    const retry = () => {
      latest = attempt();
      setContent(() => latest);
    };
    return <Content props={props} retry={retry} />;
  };
}
