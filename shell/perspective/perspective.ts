import type { Icon } from "@phosphor-icons/react";
import type { ComponentType } from "react";
import type { PerspectiveKey } from "#shell/config";

export interface PerspectiveProps {
  /** Id of the open tab. */
  value: number;
  setValue(id: number): void;
}

/** A perspective as the entry page hands it to the shell. Its screens load when it is first opened. */
export interface Perspective {
  id: PerspectiveKey;
  title: string;
  /** Its heading in the rail. The group that holds the first perspective comes first. */
  group: "Content" | "Models" | "Documents" | "Tenant";
  icon: Icon;
  load(): Promise<{ default: ComponentType<PerspectiveProps> }>;
  /** Asks for what its first screen shows while the configuration is still being read. */
  prepare?(): void;
  /** Stays on screen over every perspective, such as the tray of running transfers. */
  Overlay?: ComponentType;
}

/**
 * The props of each panel by its id. A layer that owns the types of further panels adds them by declaration merging,
 * as `content/panels` does.
 */
export interface PanelProps {
  appConfig: Record<never, never>;
}

export type PanelId = keyof PanelProps;

/** A screen that other perspectives may open over their own, such as the viewer or the signature panel. */
export type Panel<Id extends PanelId = PanelId> = {
  [Each in Id]: {
    id: Each;
    /** It is a dialog, behind which the perspective stays in sight. */
    isDialog?: boolean;
    load(): Promise<{ default: ComponentType<PanelProps[Each] & { onClose(): void }> }>;
  };
}[Id];
