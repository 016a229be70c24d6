import {
  BarcodeIcon,
  EyeIcon,
  type Icon,
  LightningIcon,
  ScanIcon,
  ShieldWarningIcon,
  SignatureIcon,
  SwapIcon,
  TextAaIcon,
} from "@phosphor-icons/react";
import { createTurns } from "#base/load";
import { type ContentObject, isFile, readMeantVersion } from "#content/objects";
import type { ContentPanels } from "#content/panels";
import { openPanel } from "#shell/perspective";
import type { ObjectAction } from "./object-action.ts";

const startOpening = createTurns();

/** Opens something for the version that the user means by a `listed` object, unless another one was asked for since. */
export async function openMeantVersion(
  listed: ContentObject,
  open: (object: ContentObject) => void,
): Promise<void> {
  const isLast = startOpening();
  const object = await readMeantVersion(listed);
  if (object && isLast()) open(object);
}

/** Opens a screen of another perspective for an object. The panel has the id of the action. */
const panelAction = (
  id: keyof ContentPanels,
  label: string,
  icon: Icon,
  place: ObjectAction["place"],
  show = isFile,
) =>
  ({
    id,
    label,
    icon,
    place,
    show,
    run: (listed) => openMeantVersion(listed, (object) => openPanel(id, { object })),
  }) satisfies ObjectAction;

export const viewAction = { ...panelAction("viewDocument", "View", EyeIcon, "row"), opens: true } as const;

export const panelActions: readonly ObjectAction[] = [
  viewAction,
  panelAction("vigilor", "Risk analysis", ShieldWarningIcon, "menu"),
  panelAction("quarrow", "Text mining", TextAaIcon, "menu"),
  panelAction("ocrDocument", "Capture", ScanIcon, "menu"),
  panelAction("barCode", "Barcodes", BarcodeIcon, "menu"),
  panelAction("signature", "Signature", SignatureIcon, "menu"),
  panelAction("transformDocument", "Transform", SwapIcon, "menu"),
  panelAction("automation", "Automation", LightningIcon, "menu", () => true),
];
