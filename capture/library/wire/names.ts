/** The capture environments. `Global` addresses what belongs to no single one. */
export const Env = { Dev: "D", Test: "T", Prod: "P", Global: "G" } as const;
export type Env = (typeof Env)[keyof typeof Env];

/** A service request is posted to the session's services path, followed by one of these. */
export const CaptureServiceName = {
  Admin: "Admin",
  Classify: "classify",
  ClassifyExtractDocument: "classifyextractdocument",
  ClassifyExtractPage: "classifyextractpage",
  Designer: "designer",
  ExtractDocument: "extractdocument",
  ExtractPage: "extractpage",
  Ingestion: "ingestion",
  FullPageOcr: "fullpageocr",
  ConvertImages: "convertimages",
  UimData: "uimdata",
  Learning: "learning",
  ProcessImage: "processimage",
  ReadBarcodes: "readbarcodes",
  ProcessImagePipeline: "processimagepipeline",
  Task: "capturetask",
} as const;
export type CaptureServiceName = (typeof CaptureServiceName)[keyof typeof CaptureServiceName];
