import type { JsonRecord } from "#base/json";
import type { Rect } from "#viewer/services";
import { closeDocument, defineAction, defineSlice } from "./actions.ts";

export interface ViewerOptions {
  searchHost?: string;
  searchApiPrefix?: string;
  publishingHost?: string;
  /**
   * Addresses whose hosts get the token headers, such as that of the publications' files. The page's own host and those
   * of the services get them anyway, and no other: a publication can name any address.
   */
  tokenHosts?: readonly string[];
  /** The author of new markups. */
  userName?: string;
  /** The document's version, shown beside its title. */
  version?: string | number;
  /** Without it the menu has no Help item. */
  helpUrl?: string | null;
  /** Default true. */
  allowDownload?: boolean;
  /** Offers to publish a failed document again. Default true. */
  allowRetry?: boolean;
  /** A maximized viewer fills the window, and takes Ctrl + F wherever the focus is. */
  maximized?: boolean;
  /** Values of the theme's style variables, by name. */
  theme?: Record<string, string>;
}

export interface FeatureOptions {
  /** Shows a markup's author and time under the pointer. */
  showMarkupPopover?: boolean;
}

/** Resolves the values that banner texts may name for one publication. */
export type IntegrationDataResolver = (
  request: { fields: string[]; integrationData: JsonRecord },
  pid: string,
) => JsonRecord | Promise<JsonRecord>;

interface AppState extends Omit<ViewerOptions, "searchHost" | "searchApiPrefix" | "theme"> {
  /** Keys are in lower case. */
  customHeaders: Record<string, string>;
  featureOptions: FeatureOptions;
  integrationDataResolver?: IntegrationDataResolver;
  handle?: { id: string };
  elementId?: string;
  containerRect: Rect;
  /** The layout size, from the viewer's width. */
  size: "S" | "M" | "L";
  isMenuOpen: boolean;
  openPanel: string | null;
}

export const setOptions = defineAction<{ options: ViewerOptions }>("app/SET_OPTIONS");
export const setHandle = defineAction<{ handle: { id: string } }>("app/SET_HANDLE");
export const setElement = defineAction<{ elementId: string }>("app/SET_ELEMENT");
export const setCustomHeaders = defineAction<{ headers: Record<string, string> }>("app/SET_CUSTOM_HEADERS");
export const setFeatureOptions = defineAction<{ options: FeatureOptions }>("app/SET_FEATURE_OPTIONS");
export const setIntegrationDataResolver = defineAction<{ resolver?: IntegrationDataResolver }>(
  "app/SET_INTEGRATION_DATA_RESOLVER",
);
export const setContainerRect = defineAction<{ rect: Rect }>("app/SET_CONTAINER_RECT");
export const setMaximized = defineAction<{ maximized: boolean }>("app/SET_MAXIMIZED");
export const setMenuOpen = defineAction<{ open: boolean }>("app/SET_MENU_OPEN");
/** Opens a side panel by its key; null closes the open one. */
export const openPanel = defineAction<{ panel: string | null }>("app/OPEN_PANEL");
/** Reports an event to the host. */
export const viewerEvent = defineAction<{ name: string; detail?: unknown }>("app/EVENT");

export const app = defineSlice<AppState>(
  "app",
  {
    customHeaders: {},
    featureOptions: { showMarkupPopover: true },
    allowDownload: true,
    allowRetry: true,
    containerRect: { left: 0, top: 0, width: 0, height: 0 },
    size: "M",
    isMenuOpen: false,
    openPanel: null,
  },
  (on) => {
    on(setOptions, (state, { options: { searchHost, searchApiPrefix, theme, ...own } }) => ({
      ...state,
      ...own,
    }));
    on(setHandle, (state, { handle }) => ({ ...state, handle }));
    on(setElement, (state, { elementId }) => ({ ...state, elementId }));
    on(setCustomHeaders, (state, { headers }) => ({
      ...state,
      customHeaders: Object.fromEntries(
        Object.entries(headers).map(([name, value]) => [name.toLowerCase(), value]),
      ),
    }));
    on(setFeatureOptions, (state, { options }) => ({
      ...state,
      featureOptions: { ...state.featureOptions, ...options },
    }));
    on(setIntegrationDataResolver, (state, { resolver }) => ({
      ...state,
      integrationDataResolver: resolver,
    }));
    on(setContainerRect, (state, { rect }) => ({
      ...state,
      containerRect: rect,
      size: rect.width < 600 ? "S" : rect.width < 1400 ? "M" : "L",
    }));
    on(setMaximized, (state, { maximized }) => ({ ...state, maximized }));
    on(setMenuOpen, (state, { open }) => ({ ...state, isMenuOpen: open }));
    on(openPanel, (state, { panel }) => ({ ...state, openPanel: panel }));
    on(closeDocument, (state) => ({ ...state, isMenuOpen: false }));
  },
);

/** Style variables by name. They are set on the viewer's root, where its stylesheet reads them. */
export const theme = defineSlice<Record<string, string>>(
  "theme",
  {
    "--overlay-background-color": "rgba(23, 33, 43, 0.4)",
    "--hit-fill": "rgba(255, 212, 71, 0.4)",
    "--hit-outline": "#a34a00",
    "--hit-emphasized-fill": "rgba(255, 212, 71, 0.6)",
    "--hit-selected-fill": "rgba(37, 80, 196, 0.25)",
    "--hit-selected-outline": "#2550c4",
  },
  (on) => on(setOptions, (state, { options }) => (options.theme ? { ...state, ...options.theme } : state)),
);
