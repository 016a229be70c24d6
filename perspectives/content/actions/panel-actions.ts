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
import { isFile } from "#content/objects";
import type { ContentPanels } from "#content/panels";
import { openPanel } from "#shell/perspective";
import type { ObjectAction } from "./object-action.ts";

/** Opens a screen of another perspective for an object. The panel has the id of the action. */
const panelAction = (
  id: keyof ContentPanels,
  label: string,
  icon: Icon,
  place: ObjectAction["place"],
  show = isFile,
) => ({ id, label, icon, place, show, run: (object) => openPanel(id, { object }) }) satisfies ObjectAction;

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
