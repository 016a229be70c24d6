import { type JsonRecord, readList, readRecord } from "#base/json";
import type { Point } from "#base/matrix";
import {
  type ApiClient,
  type ApiRequest,
  boxOfSize,
  type PageText,
  quadOfBox,
  readPublication,
  type Size,
} from "#viewer/services";
import * as viewer from "#viewer/store";
import { resolveViewerLocale } from "#viewer/texts";
import { markupFeatures } from "../index.ts";
import type { Markup, ToolProperties } from "../model/markup.ts";
import { markupFields } from "../service/schemas.ts";
import { activateTool, moveDrawing, releaseDrawing, startDrawing } from "../state/drawing.ts";
import { markups, selectMarkups, selectUnsavedMarkups } from "../state/markups.ts";
import { saveMarkups } from "../state/saving.ts";
import { type ToolName, toolOf } from "../tools/registry.ts";

export const pid = "publication-1";

/** Answers as GraphQL does: only the selected fields, and null for those that a markup lacks. */
export class FakeMarkupService {
  readonly stored = new Map<string, JsonRecord>();
  readonly requests: ApiRequest[] = [];
  refuses: (markup: JsonRecord) => boolean = () => false;
  /** Answers in place of the service, unless it gives nothing. */
  intercept: (request: ApiRequest) => unknown = () => undefined;

  readonly client = (async (request: ApiRequest) => {
    this.requests.push(request);
    const { variables } = JSON.parse(JSON.stringify(request.data ?? {}));
    return (
      (await this.intercept(request)) ?? {
        data: variables.markups ? this.save(variables.markups) : this.find(variables.source),
      }
    );
  }) as ApiClient;

  private save(list: JsonRecord[]) {
    const saved = list.filter((markup) => !this.refuses(markup));
    for (const markup of saved) this.stored.set(String(markup.id), markup);
    return {
      saveMarkups: {
        saved,
        errors: list.filter(this.refuses).map((markup) => ({ markup, error: "Refused" })),
      },
    };
  }

  private find(source: string) {
    const select = (markup: JsonRecord): JsonRecord => ({
      ...Object.fromEntries(Object.keys(markupFields).map((name) => [name, markup[name] ?? null])),
      ...(markup.markups ? { markups: readList(markup.markups).map(readRecord).map(select) } : {}),
    });
    return { markups: [...this.stored.values()].filter((markup) => markup.source === source).map(select) };
  }
}

/** Two lines of characters that are 10 wide and 12 high, from (100, 200) and (100, 180). */
const pageText: PageText = {
  text: "Rent due\nin May",
  quads: [..."Rent due\nin May"].map((character, n) => {
    const [llx, lly] = n < 9 ? [100 + 10 * n, 200] : [10 + 10 * n, 180];
    return character.trim() ? quadOfBox({ llx, lly, urx: llx + 10, ury: lly + 12 }) : null;
  }),
};

const letter = { width: 612, height: 792 };

/** A store with the markup modules and an open document whose markups have loaded. */
export async function openDocument(
  service = new FakeMarkupService(),
  pages: Size[] = [letter, letter],
  isClientSide = false,
) {
  const { app, content, ui, svg, search, markup, notification, modals, forms, layout, shortcuts } = viewer;
  const store = viewer.createViewerStore(
    [
      app,
      content,
      ui,
      svg,
      search,
      markup,
      notification,
      modals,
      forms,
      layout,
      shortcuts,
      ...markupFeatures.slices,
    ],
    { axios$: service.client, intl: resolveViewerLocale(false).intl },
  );
  const { dispatch, getState } = store;
  const actions: viewer.Action[] = [];
  store.epicStream.push((action) => actions.push(action), ...markupFeatures.epics);
  dispatch(viewer.setOptions({ options: { userName: "ada", searchHost: "https://search.test" } }));
  dispatch(viewer.setMarkupHost({ host: "https://markup.test" }));
  const publication = {
    ...readPublication({ id: pid, status: "Complete" }),
    record: {},
    isClientSide,
    markupId: "object-1",
  };
  dispatch(
    viewer.addPublication({
      publication: { ...publication, pageCount: pages.length, pageBoxes: pages.map(boxOfSize) },
    }),
  );
  dispatch(viewer.storePage({ pid, index: 0, format: "failure", svg: "No picture is needed" }));
  dispatch(viewer.setPageText({ pid, index: 0, text: pageText }));
  await viewer.until(store, (state) => markups.select(state).loadStatus[pid] !== "loading");

  const all = () => selectMarkups(getState());
  /** Presses at the first point, moves through the others and releases. */
  function drag(points: Point[], pageIndex = 0) {
    for (const [n, point] of points.entries()) {
      dispatch((n === 0 ? startDrawing : moveDrawing)({ pid, pageIndex, point }));
      if (n === points.length - 1) dispatch(releaseDrawing({ pid, pageIndex, point }));
    }
  }
  return {
    ...{ store, service, actions, all, drag, dispatch, getState },
    unsaved: () => selectUnsavedMarkups(getState()),
    notifications: () => notification.select(getState()).notifications,
    /** Uses a tool as its gesture asks: by a drag, or by a click on each point. Gives the newest markup. */
    draw(tool: ToolName, points: Point[], props?: ToolProperties): Markup {
      dispatch(activateTool({ toolData: { tool, props } }));
      const { maximumPoints } = toolOf(tool);
      if (!maximumPoints) drag(points);
      else for (const point of [...points, ...points.slice(-1)].slice(0, maximumPoints)) drag([point]);
      return all().at(-1) as Markup;
    },
    async save() {
      dispatch(saveMarkups());
      do await new Promise((resolve) => setTimeout(resolve));
      while (markups.select(getState()).isSaving);
    },
  };
}

export const points = (...coordinates: [number, number][]): Point[] =>
  coordinates.map(([x, y]) => ({ x, y }));
