import { createStore } from "zustand/vanilla";
import { type NavigationMode, type PageCommand, Stream } from "#capture/library";
import { type Zoom, zoomOf } from "./zoom.ts";

export interface ToolbarCommand {
  name: PageCommand;
  value?: number | string;
  /** False for a slider's later values, each of which replaces the one before. */
  new?: boolean;
}

export interface PageControls {
  suggestHighlight: boolean;
  capturedHighlight: boolean;
  /** Pointing at a value on the page selects its field. */
  imageNavigate: boolean;
  /** Address blocks and check boxes are highlighted. */
  suggestAddress: boolean;
  navigationMode: Exclude<NavigationMode, "DocField">;
  /** Stays from one batch to the next. */
  zoom: Zoom;
  /** The percentage at which the page shows. */
  zoomValue: number;
}

export const switchesByCommand = {
  suggest: "suggestHighlight",
  highlightCaptured: "capturedHighlight",
  onImageNavigation: "imageNavigate",
  SuggestAddress: "suggestAddress",
} as const satisfies Partial<Record<PageCommand, keyof PageControls>>;

export const modesByCommand = { fieldNavigation: "Field", onIssueNavigation: "Error" } as const;

/** The state of the toolbars' controls, and the stream of their commands. */
export class PageControlService {
  readonly singleClickEdit = new Stream<ToolbarCommand>();
  readonly store = createStore<PageControls>(() => ({
    suggestHighlight: true,
    capturedHighlight: true,
    imageNavigate: false,
    suggestAddress: false,
    navigationMode: "Field",
    zoom: "width",
    zoomValue: 100,
  }));

  get state(): PageControls {
    return this.store.getState();
  }

  get imageNavigate(): boolean {
    return this.state.imageNavigate;
  }

  get issueNavigate(): boolean {
    return this.state.navigationMode === "Error";
  }

  /** Sets a switch without a command. */
  select(name: keyof typeof switchesByCommand, isOn: boolean): void {
    this.store.setState({ [switchesByCommand[name]]: Boolean(isOn) });
  }

  updateZoom(zoomValue: number): void {
    if (zoomValue !== this.state.zoomValue) this.store.setState({ zoomValue });
  }

  /** A toggle or the zoom is set before its command goes out. The two navigation modes exclude each other. */
  readonly run = (command: ToolbarCommand): void => {
    const { name, value } = command;
    const zoom = zoomOf(name, value, this.state.zoomValue);
    if (zoom) this.store.setState({ zoom });
    if (isKeyOf(switchesByCommand, name)) this.select(name, !this.state[switchesByCommand[name]]);
    if (isKeyOf(modesByCommand, name)) {
      const mode = modesByCommand[name];
      this.store.setState({ navigationMode: this.state.navigationMode === mode ? "None" : mode });
    }
    this.singleClickEdit.next(command);
  };
}

export const isKeyOf = <Table extends object>(table: Table, key: PropertyKey): key is keyof Table =>
  key in table;
