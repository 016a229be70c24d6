import { DOMParser } from "@xmldom/xmldom";

// Node has no parser for the markup of stencil views.
globalThis.DOMParser ??= DOMParser as unknown as typeof globalThis.DOMParser;
