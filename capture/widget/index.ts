import type { DetailedHTMLProps, HTMLAttributes } from "react";
import type { ImageWidget } from "./api/host.ts";

export {
  DataApi,
  type DataDocument,
  type DataField,
  type DocumentTypeDefinition,
  type FieldDefinition,
  OcrData,
} from "./api/data-api.ts";
export * from "./api/host.ts";
export * from "./api/input.ts";

declare global {
  interface HTMLElementTagNameMap {
    "pxw-image-widget": ImageWidget;
  }
}

declare module "react" {
  namespace JSX {
    interface IntrinsicElements {
      "pxw-image-widget": DetailedHTMLProps<HTMLAttributes<ImageWidget>, ImageWidget>;
    }
  }
}
