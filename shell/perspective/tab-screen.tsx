import { type ComponentType, Suspense, useLayoutEffect } from "react";
import type { PerspectiveKey } from "#shell/config";
import { useAppContext } from "#shell/context";
import { LoadingBar, OpenDialog, onDemand } from "#shell/widgets";
import { openTab, useNavigation } from "./navigation.ts";
import type { PerspectiveProps } from "./perspective.ts";

type LoadScreen = () => Promise<{ default: ComponentType }>;

/** The screens of a perspective by the name of their tab. They load when they are first opened. */
export type Screens = Record<string, LoadScreen>;

const components = new Map<LoadScreen, ComponentType>();

function componentOf(load: LoadScreen): ComponentType {
  const component = components.get(load) ?? onDemand(load);
  components.set(load, component);
  return component;
}

interface TabScreenProps extends Pick<PerspectiveProps, "value"> {
  perspective: PerspectiveKey;
  screens: Screens;
  /** The tab that follows a deep link, by the link's action. */
  linkedTabs?: Record<string, string>;
}

/** The screen of a perspective's open tab, and the dialog that an action opened. */
export function TabScreen({ perspective, screens, linkedTabs, value }: TabScreenProps) {
  const tabs = useAppContext((appCtx) => appCtx.config[perspective].tabs);
  useLayoutEffect(() => {
    const { deepLink, urlLoaded } = useNavigation.getState();
    const linked = tabs.find(({ name }) => name === linkedTabs?.[deepLink.action]);
    if (linked && !urlLoaded) openTab(linked.id);
  }, [tabs, linkedTabs]);
  const load = screens[tabs.find(({ id }) => id === value)?.name ?? ""];
  const Screen = load && componentOf(load);
  return (
    <>
      <Suspense fallback={<LoadingBar name="the screen" />}>{Screen && <Screen />}</Suspense>
      <OpenDialog />
    </>
  );
}
