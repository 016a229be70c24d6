import type { ExternalReference, JsonSchema } from "#forms/definition";
import type { ItemModel, ModelProblem } from "#forms/items";
import type { CommonConfig, Option } from "#forms/protocol";
import type { ThemeInformation, ThemeRecord } from "#forms/themes";

export type Choice = { text: string; value: string };

type MaybePromise<T> = T | Promise<T>;

/** What a host may set on the designer element before it connects it. */
export interface HostMembers {
  getTheme?: (name: string) => Promise<ThemeRecord | undefined>;
  getThemeFromCache?: (name: string) => ThemeRecord | undefined;
  getSupportedCustomThemes?: () => MaybePromise<Choice[]>;
  getSupportedCanvasThemes?: () => MaybePromise<Choice[]>;
  externalValidator?: (
    modelId: string,
    schema: JsonSchema,
    locale: string,
    model: Partial<ItemModel>,
    additionalSchemas: JsonSchema[],
    isPreview: boolean,
  ) => MaybePromise<ModelProblem[]>;
  externalDataSources?: Choice[];
  getDictionaries?: () => MaybePromise<Choice[]>;
  /** The dictionary entries, users or groups that a list of the preview offers. Without it these lists are empty. */
  getPreviewOptions?: (request: {
    reference: ExternalReference;
    property: JsonSchema | undefined;
    locale: string;
    event: string | undefined;
    query: string | undefined;
  }) => MaybePromise<Option[]>;
}

/** A text of the "designer" strings. */
export type NoticeText =
  "constraintsLeftOut" | "constraintsMisfit" | "copiesShareProperties" | "onlyNewColumns";

/** The designer element, as services, controls and panels see it. */
export interface DesignerElement extends HTMLElement, HostMembers {
  readonly dataTheme: string;
  /** Aborts when the designer leaves the page. */
  readonly signal: AbortSignal;
  /** What the page's forms share. A new form sets it for all of them, so the designer's forms pass it on. */
  readonly commonConfig: CommonConfig;
  /** What the host gave with the form, for the properties window. */
  readonly additionalForm: unknown;
  readonly canvasElement: HTMLElement | undefined;
  /** The built-in themes and the designer's current one. */
  getDesignerTheme(): ThemeInformation;
  /** Puts the host's cached record of a custom theme into `themes`. */
  addThemeFromCache(themes: ThemeInformation, name: string): void;
  getCanvasTheme(): string;
  handleCanvasThemeChange(theme: string): Promise<void>;
  handleDesignerThemeChange(theme: string): Promise<void>;
  notifyFormLocaleChanged(newLocale: string): Promise<void>;
  isDesignerCurrentlyVisible(): boolean;
  removeTooltip(): void;
  /** Over the canvas, until the user closes it. It can name properties. */
  showNotice(text: NoticeText, paths?: readonly string[]): void;
  userInterfaceLocaleChanged(locale: string): Promise<void>;
}
