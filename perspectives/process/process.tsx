import { lazy, Suspense } from "react";
import { useAppContext } from "#shell/context";
import type { PerspectiveProps } from "#shell/perspective";
import { OpenDialog } from "#shell/widgets";
import { screens } from "./screens.ts";

const components = Object.fromEntries(Object.entries(screens).map(([name, load]) => [name, lazy(load)]));

/** The process perspective: the screen of the open tab, and the dialog that an action opened. */
export default function Process({ value }: PerspectiveProps) {
  const tabs = useAppContext((appCtx) => appCtx.config.process.tabs);
  const Screen = components[tabs.find(({ id }) => id === value)?.name ?? ""];
  return (
    <>
      <Suspense>{Screen && <Screen />}</Suspense>
      <OpenDialog />
    </>
  );
}
