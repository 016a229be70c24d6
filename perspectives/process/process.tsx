import { lazy, Suspense, useEffect } from "react";
import { useAppContext } from "#shell/context";
import { openTab, type PerspectiveProps, useNavigation } from "#shell/perspective";
import { OpenDialog } from "#shell/widgets";
import { linkedTabs, screens } from "./screens.ts";

const components = Object.fromEntries(Object.entries(screens).map(([name, load]) => [name, lazy(load)]));

/** The process perspective: the screen of the open tab, and the dialog that an action opened. */
export default function Process({ value }: PerspectiveProps) {
  const tabs = useAppContext((appCtx) => appCtx.config.process.tabs);
  const Screen = components[tabs.find(({ id }) => id === value)?.name ?? ""];
  useEffect(() => {
    const { deepLink, urlLoaded } = useNavigation.getState();
    const linked = tabs.find(({ name }) => name === linkedTabs[deepLink.action]);
    if (linked && !urlLoaded) openTab(linked.id);
  }, [tabs]);
  return (
    <>
      <Suspense>{Screen && <Screen />}</Suspense>
      <OpenDialog />
    </>
  );
}
