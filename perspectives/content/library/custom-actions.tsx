import {
  FileTextIcon,
  type Icon,
  type IconProps,
  LightningIcon,
  MagicWandIcon,
  NetworkIcon,
  PlugsIcon,
  ShareNetworkIcon,
  SparkleIcon,
} from "@phosphor-icons/react";
import type { ContentObject } from "#content/objects";
import type { CustomActionConfig } from "#shell/config";
import { openPanel } from "#shell/perspective";
import type { RowAction } from "#shell/widgets";
import { openMeantVersion } from "../actions/panel-actions.ts";

const icons: Record<string, Icon> = {
  hub: ShareNetworkIcon,
  lan: NetworkIcon,
  document: FileTextIcon,
  ai: SparkleIcon,
  api: PlugsIcon,
  magic: MagicWandIcon,
};

const colors: Record<string, string> = {
  error: "failed",
  success: "done",
  warning: "warn",
  secondary: "soft",
};

const colored = (ActionIcon: Icon, color: string): Icon =>
  function ColoredIcon(props: IconProps) {
    return <ActionIcon {...props} color={`var(--lum-palette-${color})`} />;
  } as Icon;

const fits = (wanted: string | undefined, value: string): boolean => !wanted || wanted === value;

/** The configured buttons, each of which runs an automation on the object of its row. */
export function customActions(configured: readonly CustomActionConfig[]): RowAction<ContentObject>[] {
  return configured.flatMap((config, index) => {
    if (config.divider) return [];
    const { category, type, mimeType, title = "", automationId = "", autoClose } = config;
    return {
      id: `customAction${index}`,
      label: title || "untitled action",
      icon: colored(icons[config.icon ?? ""] ?? LightningIcon, colors[config.color ?? ""] ?? "here"),
      place: "row",
      divider: configured[index - 1]?.divider === true,
      show: (object) =>
        fits(category, object.category) && fits(type, object.type) && fits(mimeType, object.mime_type),
      run: (listed) =>
        openMeantVersion(listed, (object) =>
          openPanel("automation", {
            object,
            automationId,
            title,
            autoClose: autoClose === true,
            customMode: true,
          }),
        ),
    } satisfies RowAction<ContentObject>;
  });
}
