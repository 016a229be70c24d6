import { type ComponentType, Suspense, useMemo } from "react";
import { onDemand } from "#shell/widgets";
import { closePanel, useNavigation } from "./navigation.ts";
import type { PanelId, PanelProps } from "./perspective.ts";

type LoadPanel = () => Promise<{ default: ComponentType<{ onClose(): void }> }>;

/** A panel as a part of another screen. */
export function EmbeddedPanel<Id extends PanelId>({ id, props }: { id: Id; props: PanelProps[Id] }) {
  const panel = useNavigation(({ panels }) => panels.find((each) => each.id === id));
  const Content = useMemo(() => panel && onDemand(panel.load as LoadPanel), [panel]);
  return <Suspense>{Content && <Content {...props} onClose={closePanel} />}</Suspense>;
}
