import {
  ArrowsLeftRightIcon,
  BarcodeIcon,
  EyeIcon,
  type Icon,
  LightningIcon,
  ScanIcon,
  ShieldWarningIcon,
  SignatureIcon,
  TextAaIcon,
} from "@phosphor-icons/react";
import type { ContentObject } from "#perspectives/content/objects";
import { openPanel, useNavigation } from "#shell/perspective";
import type { ObjectAction } from "./object-action.ts";

/** Whether the app has a screen that other perspectives may open. */
export const hasPanel = (id: string): boolean =>
  useNavigation.getState().panels.some((panel) => panel.id === id);

const isFile = ({ category }: ContentObject): boolean => category === "file";

/** Opens a screen of another perspective for an object. The panel has the id of the action. */
const panelAction = (
  id: string,
  label: string,
  icon: Icon,
  place: ObjectAction["place"],
  show = isFile,
): ObjectAction => ({ id, label, icon, place, show, run: (object) => openPanel(id, { object }) });

/** The app names its panels before the library loads, so those that it lacks never show. */
export const panelActions: readonly ObjectAction[] = [
  panelAction("viewDocument", "View", EyeIcon, "row"),
  panelAction("vigilor", "Risk scan", ShieldWarningIcon, "menu"),
  panelAction("quarrow", "Text mining", TextAaIcon, "menu"),
  panelAction("ocrDocument", "Capture", ScanIcon, "menu"),
  panelAction("barCode", "Barcodes", BarcodeIcon, "menu"),
  panelAction("signature", "Sign", SignatureIcon, "menu"),
  panelAction("transformDocument", "Transform", ArrowsLeftRightIcon, "menu"),
  panelAction("automation", "Automation", LightningIcon, "menu", () => true),
].filter(({ id }) => hasPanel(id));
