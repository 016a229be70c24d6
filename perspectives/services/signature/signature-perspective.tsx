import { type PerspectiveProps, type Screens, TabScreen } from "#shell/perspective";

const screens: Screens = {
  signature_request: async () => ({
    default: (await import("./signature-request-panel.tsx")).SignatureRequestPanel,
  }),
  signature_documents: () => import("./document-list.tsx"),
  signature_brandings: () => import("./branding-list.tsx"),
};

const linkedTabs = { signdoc: "signature_documents" };

/** Signature requests, the documents that the service holds, and its brandings. */
export default function SignaturePerspective({ value }: PerspectiveProps) {
  return <TabScreen perspective="signature" screens={screens} linkedTabs={linkedTabs} value={value} />;
}
