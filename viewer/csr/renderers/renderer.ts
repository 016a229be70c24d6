import type { PackedText } from "#pdf";
import type { PageText, Size, WorldBox } from "#viewer/services";

/** Type 1 has an address as its `uri`, type 2 a page index. */
export interface PageLink {
  box: WorldBox;
  type: 1 | 2;
  uri: string;
}

export interface RenderedPage {
  picture: ImageBitmap;
  links: PageLink[];
  /** The codes of scripts whose text can't be drawn, since there is no font for it. */
  missingScripts: string[];
}

/** A file that is open in a renderer. Operations reject with a reason that the user can read. */
export interface ClientDocument {
  /** In world units. */
  pages: Size[];
  /** The page at about `scale` pixels per world unit. */
  render(index: number, scale: number, signal?: AbortSignal): Promise<RenderedPage>;
  text(index: number, signal?: AbortSignal): Promise<PageText>;
  /** The same text in a fraction of the time, without the places of its characters. */
  plainText(index: number, signal?: AbortSignal): Promise<string>;
  /**
   * The texts of a page and of some that follow, with the places of the matches alone. A page without any has no text.
   * @param time how long they may take, in milliseconds. By default, no page that is to be shown waits for long
   */
  find(index: number, expression: RegExp, signal?: AbortSignal, time?: number): Promise<PageText[]>;
  /** Opens the file once more. */
  copy(signal: AbortSignal): Promise<ClientDocument>;
  /** Whether the page seems to show words that its text lacks, such as a scan's. */
  showsMoreWords(index: number, signal?: AbortSignal): Promise<boolean>;
}

/** What a worker makes of a file. */
export interface Renderer {
  pages: Size[];
  /** Is awaited before a page is drawn or read. */
  prepare?(index: number): Promise<void>;
  render(index: number, scale: number): Promise<ImageBitmap>;
  links?(index: number): PageLink[];
  missingScripts?(index: number): string[];
  text?(index: number, hasPlaces: boolean): PackedText;
  find?(index: number, expression: RegExp): PackedText;
  copy?(): ArrayBuffer;
  /** See `ClientDocument`. Without it, the pages are pictures. */
  showsMoreWords?(index: number): boolean;
}

export type RendererCall =
  | { operation: "open"; file: ArrayBuffer; assets?: unknown }
  | { operation: "render"; index: number; scale: number }
  | { operation: "text"; index: number }
  | { operation: "copy"; index: number }
  | { operation: "showsMoreWords"; index: number }
  /** These two give the texts of a page and of those that follow, as many as a short time allows. */
  | { operation: "plainTexts"; index: number }
  | { operation: "find"; index: number; expression: RegExp; time?: number };

export type RendererAnswer = { result: unknown } | { error: string };

/** The errors of renderers are message ids. */
export const damagedFile = "clientSideRenderingDamaged";
export const protectedFile = "clientSideRenderingPassword";

export const noText: PageText = { text: "", quads: [] };

/** Pixels of images that name no resolution have the size of a screen's. */
export const defaultResolution = { x: 96, y: 96 };
