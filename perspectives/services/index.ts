import {
  ChartBarIcon,
  ChatTextIcon,
  EnvelopeSimpleIcon,
  EyeIcon,
  ScanIcon,
  SignatureIcon,
} from "@phosphor-icons/react";
import type { Panel, Perspective } from "#shell/perspective";

/** The perspectives of the document services, in the order of the rail. */
export const servicePerspectives: Perspective[] = [
  {
    id: "capture",
    title: "Capture",
    group: "Documents",
    icon: ScanIcon,
    load: () => import("./capture/capture-perspective.tsx"),
  },
  {
    id: "view",
    title: "View",
    group: "Documents",
    icon: EyeIcon,
    load: () => import("./viewing/view/view-perspective.tsx"),
  },
  {
    id: "signature",
    title: "Signature",
    group: "Documents",
    icon: SignatureIcon,
    load: () => import("./signature/signature-perspective.tsx"),
  },
  {
    id: "communications",
    title: "Communications",
    group: "Documents",
    icon: ChatTextIcon,
    load: () => import("./communications/communications-perspective.tsx"),
  },
  {
    id: "notification",
    title: "Messaging",
    group: "Documents",
    icon: EnvelopeSimpleIcon,
    load: () => import("./messaging/notification-perspective.tsx"),
  },
  {
    id: "bir",
    title: "BI & Reporting",
    group: "Documents",
    icon: ChartBarIcon,
    load: () => import("./reporting/reporting-perspective.tsx"),
  },
];

/** Their screens that open over the library for one of its objects. */
export const servicePanels: Panel[] = [
  { id: "ocrDocument", load: () => import("./capture/objects/ocr-panel.tsx") },
  { id: "barCode", load: () => import("./capture/objects/barcode-panel.tsx") },
  { id: "captureValidation", load: () => import("./capture/tasks/task-validation.tsx") },
  { id: "viewDocument", load: () => import("./viewing/library/library-viewer-panel.tsx") },
  {
    id: "transformDocument",
    isDialog: true,
    load: () => import("./viewing/library/transform-document-dialog.tsx"),
  },
  { id: "signature", load: () => import("./signature/object-panel.tsx") },
  { id: "vigilor", load: () => import("./risk/vigilor-quick-scan.tsx") },
  { id: "quarrow", load: () => import("./risk/quarrow-dialog.tsx") },
  { id: "automation", load: () => import("./automation/automation-panel.tsx") },
];
