import { type ComponentType, Suspense, useMemo } from "react";
import { shownTabs } from "#shell/config";
import { useAppContext } from "#shell/context";
import {
  EmbeddedPanel,
  openTab,
  type Panel,
  type Perspective,
  type PerspectiveProps,
  useNavigation,
} from "#shell/perspective";
import { getPerspectiveTabId, LoadingBar, onDemand, TabPanel } from "#shell/widgets";
import { NothingEnabled } from "./nothing-enabled.tsx";
import { TabBar } from "./tab-bar.tsx";

const loaded = new Map<string, ComponentType<PerspectiveProps>>();

/** The lazy component of a perspective, created once. */
function screenOf(perspective: Perspective): ComponentType<PerspectiveProps> {
  const known = loaded.get(perspective.id);
  if (known) return known;
  const screen = onDemand(perspective.load);
  loaded.set(perspective.id, screen);
  return screen;
}

interface ScreenProps {
  perspective: Perspective;
  covered: boolean;
  onConfig?(): void;
}

/** The open perspective with its tabs. */
export function Screen({ perspective, covered, onConfig }: ScreenProps) {
  const config = useAppContext((appCtx) => appCtx.config);
  const tabs = useMemo(() => shownTabs(config, perspective.id), [config, perspective]);
  const chosen = useNavigation((navigation) => navigation.tabs[perspective.id]);
  const place = tabs.findIndex((tab) => tab.id === chosen);
  const value = getPerspectiveTabId(
    place,
    { [perspective.id]: { ...config[perspective.id], tabs } },
    perspective.id,
  );
  const Content = screenOf(perspective);
  const open = tabs.findIndex((tab) => tab.id === value);
  return (
    <>
      <TabBar tabs={tabs} value={value} onChange={(id) => id === value || openTab(id)} />
      <main className="screen" data-region="screen" hidden={covered}>
        <h1 className="spoken">{perspective.title}</h1>
        {value < 0 ? (
          <NothingEnabled
            title={`All tabs of ${perspective.title} are disabled or hidden`}
            onConfig={onConfig}
          />
        ) : (
          <TabPanel value={open} index={open}>
            <Suspense fallback={<LoadingBar name={perspective.title} />}>
              <Content value={value} setValue={openTab} />
            </Suspense>
          </TabPanel>
        )}
      </main>
    </>
  );
}

interface PanelScreenProps {
  panel: Panel;
  props: object;
  covered: boolean;
}

/** A screen that was opened over the perspective, which stays as it is below. */
export function PanelScreen({ panel, props, covered }: PanelScreenProps) {
  const content = <EmbeddedPanel id={panel.id} props={props} />;
  if (panel.isDialog) return content;
  return (
    <main className="screen panel" data-region="screen" hidden={covered}>
      {content}
    </main>
  );
}
