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
export * from "./api/errors.ts";
export * from "./api/host.ts";
export * from "./api/input.ts";

type Props = DetailedHTMLProps<HTMLAttributes<ImageWidget>, ImageWidget>;

declare module "react" {
  namespace JSX {
    interface IntrinsicElements {
      "pxw-image-widget": Props;
    }
  }
}

export type { TypedValue } from "./session/typed-value.ts";

/** Loads what reads and checks the values that a host shows beside the widget. */
export const loadValueReaders = () => import("./session/typed-value.ts");

/** Loads the widget's code, publishes `Morlisk.Widget` and registers the tag. The element fills its parent's height. */
export const defineImageWidget = async (): Promise<void> => (await import("./startup.ts")).startWidget();
