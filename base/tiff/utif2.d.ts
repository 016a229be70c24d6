// The package's own declarations bring Node's globals into page code, so `tsconfig.json` maps it to these.

/** An image file directory: a page's tags, under "t<number>". */
export type IFD = Record<string, unknown>;

declare const UTIF: {
  decode(file: ArrayBuffer): IFD[];
  decodeImage(file: ArrayBuffer, directory: IFD): void;
  toRGBA8(directory: IFD): Uint8Array;
};

export default UTIF;
