/*
 * Collects the state slices, epics, styles, components and functions of the markups in one object
 * of the type that the viewer's UI declares, so a single import brings them all in. It holds no
 * logic of its own: state and epics come from the state modules, components from the ui modules.
 */
import type { MarkupFeatures } from "#viewer/ui";
import { markupsForExport } from "./export-page.ts";
import { drawing, drawingEpics } from "./state/drawing.ts";
import { awaitMarkups, loadingEpics, statusOf } from "./state/loading.ts";
import { markups } from "./state/markups.ts";
import { measure, measureEpics } from "./state/measure.ts";
import { coversPartOf, coverText, isRedacted, redactedTerms, redactionEpics } from "./state/redaction.ts";
import { savingEpics } from "./state/saving.ts";
import { selection, selectionEpics } from "./state/selection.ts";
import { stampEpics, stamps } from "./state/stamps.ts";
import styles from "./ui/markups.css?inline";
import { NavigationPane } from "./ui/navigation-pane.tsx";
import { PageLayer } from "./ui/page-layer.tsx";
import { SaveButton } from "./ui/palettes.tsx";
import { Host, MarkupPane, RasterPane, SelectButton, StampPane, TakeoffPane } from "./ui/panes.tsx";
import { RedactionCover } from "./ui/redaction-cover.tsx";

/**
 * StampPane is listed under two names, so a change to it shows in both. Imported with ?inline, the
 * css is a string, which Vite doesn't add to the page by itself.
 */
export const markupFeatures: MarkupFeatures = {
  slices: [markups, drawing, selection, measure, stamps],
  epics: [
    ...selectionEpics,
    ...drawingEpics,
    ...loadingEpics,
    ...savingEpics,
    ...redactionEpics,
    ...measureEpics,
    ...stampEpics,
  ],
  styles,
  PageLayer,
  RedactionCover,
  coverText,
  coversPartOf,
  isRedacted,
  redactedTerms,
  statusOf,
  awaitMarkups,
  Host,
  components: {
    MarkupPane,
    NavigationPane,
    TakeoffPane,
    StampPane,
    StampRasterPane: StampPane,
    RasterPane,
    SaveButton,
    SelectButton,
  },
  markupsForExport,
};
