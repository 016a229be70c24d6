import { ChartBarIcon, ChatTextIcon, EnvelopeSimpleIcon, SignatureIcon } from "@phosphor-icons/react";
import type { Panel, Perspective } from "#shell/perspective";

/** The perspectives of the document services, in the order of the rail. */
export const servicePerspectives: Perspective[] = [
  {
    id: "signature",
    title: "Signature",
    group: "Documents",
    icon: SignatureIcon,
    tabs: ["signature_request", "signature_documents", "signature_brandings"],
    load: () => import("./signature/signature-perspective.tsx"),
  },
  {
    id: "communications",
    title: "Communications",
    group: "Documents",
    icon: ChatTextIcon,
    tabs: ["communications_list", "communications_editor"],
    load: () => import("./communications/communications-perspective.tsx"),
  },
  {
    id: "notification",
    title: "Messaging",
    group: "Documents",
    icon: EnvelopeSimpleIcon,
    tabs: ["notification_email", "notification_fax"],
    load: () => import("./messaging/notification-perspective.tsx"),
  },
  {
    id: "bir",
    title: "BI & Reporting",
    group: "Documents",
    icon: ChartBarIcon,
    tabs: ["bir_reports", "bir_dashboards", "bir_query"],
    load: () => import("./reporting/reporting-perspective.tsx"),
  },
];

/** Their screens that open over the library for one of its objects. */
export const servicePanels: Panel[] = [
  { id: "signature", load: () => import("./signature/object-panel.tsx") },
];
