/*
 * Connects charts to the editor: a command and a hotkey open the dialog, and events on a chart
 * lead to resize handles, a context menu or a new drawing. Charts are recognised by the class of
 * their container, so those that came with the content work like newly inserted ones. Their data
 * is read from the container when it is needed, and no list of charts is kept. The dialog is made
 * in setUp, which therefore has to run before insertChart can open it.
 */
import exportIcon from "@phosphor-icons/core/regular/file-arrow-down.svg?raw";
import editIcon from "@phosphor-icons/core/regular/pencil-simple.svg?raw";
import deleteIcon from "@phosphor-icons/core/regular/trash.svg?raw";
import type { HotkeyRecord, HtmlEditor } from "#richtext/core";
import { closestElement } from "#richtext/html";
import { BasePlugin, ContextMenu, createBreakElement, createDivElement, ElementResizer } from "#richtext/ui";
import type { ChartData, ChartType } from "./chart-model.ts";
import { ChartPopup } from "./chart-popup.ts";
import { ChartTypeTable } from "./chart-tables.ts";
import styles from "./charts.css?inline";
import { exportPicture, readChart } from "./stored-chart.ts";

declare global {
  interface HTMLElementEventMap {
    /** A host sends this to a chart to have it drawn again. What the chart stores stays as it is. */
    chartresize: CustomEvent<{ type: ChartType; data: ChartData; width: number; height: number }>;
  }
}

/** Inserts charts as pictures that carry their data, and edits, resizes, exports and deletes them. */
export class ChartsPlugin extends BasePlugin {
  readonly name = "charts";
  readonly hotkeys: HotkeyRecord[] = [
    { keys: "Ctrl+Alt+G", description: "Insert chart", command: "charts", icon: "📊" },
  ];
  #menu: ChartPopup | undefined;
  #currentResizer: ElementResizer | undefined;

  insertChart(): void {
    const selector = this.editor.getSelector();
    // The user works in the dialog before the chart is placed, so the selection is saved now and
    // restored just before the insertion.
    selector.saveSelection();
    this.#menu?.show((chart) => {
      const wrapper = createDivElement("chart-wrapper my-4");
      // The break gives the caret an empty line below the chart.
      wrapper.append(chart, createBreakElement());
      selector.restoreSelection();
      this.editor.insertContent(wrapper);
    });
  }

  protected setUp(): void {
    this.addStyles(styles);
    this.#menu = this.own(new ChartPopup(this.editor));
    this.addCommand("charts", ChartTypeTable.bar.icon, this.t("Insert Chart"), () => this.insertChart());
    this.#setupChartEvents(this.#menu);
    // The resizer changes with each click on a chart, so the one to destroy is looked up at the
    // end.
    this.onDestroy(() => this.#currentResizer?.destroy());
  }

  #setupChartEvents(menu: ChartPopup): void {
    const contextMenu = this.own(new ChartContextMenu(this.editor, menu));
    this.#listenOnCharts("click", (chart) => this.#attachResizer(chart, menu));
    this.#listenOnCharts("contextmenu", (chart, event) => {
      event.preventDefault();
      // The menu of a table or block around the chart stays closed.
      event.stopImmediatePropagation();
      contextMenu.show(chart, event.clientX, event.clientY);
    });
    this.#listenOnCharts("chartresize", (chart, { detail: { type, data, width, height } }) =>
      menu.redrawChart(chart, type, data, { width, height }),
    );
  }

  /**
   * Type ties the name of an event to its class, so the handler for chartresize gets a typed
   * detail without a cast.
   */
  #listenOnCharts<Type extends keyof HTMLElementEventMap>(
    type: Type,
    handler: (chart: HTMLElement, event: HTMLElementEventMap[Type]) => void,
  ): void {
    const listener = (event: HTMLElementEventMap[Type]) => {
      // The target is often the picture inside the chart, so the search goes up from there. A
      // container outside an editor doesn't match.
      const chart = closestElement(event.target, ".html-editor .chart-container");
      if (chart) handler(chart, event);
    };
    // Capturing brings the event here before it bubbles, early enough for the contextmenu handler
    // to stop it.
    this.listen(type, listener, { capture: true });
  }

  #attachResizer(container: HTMLElement, menu: ChartPopup): void {
    // One chart at a time has handles: a click on another one takes them from the last.
    this.#currentResizer?.destroy();
    this.#currentResizer = new ElementResizer(container, {
      editor: this.editor,
      onResize: () => {
        // Read again at each resize, because the chart may have been edited since the click.
        // Without data the present picture stays.
        const chart = readChart(container);
        if (chart) menu.redrawChart(container, chart.type, chart.data, chart.settings);
      },
    });
  }
}

/**
 * The actions receive the container that was passed to show. Editing needs the stored data, while
 * export and deletion also work on a chart without it.
 */
class ChartContextMenu extends ContextMenu {
  constructor(editor: HtmlEditor, popup: ChartPopup) {
    super(editor, [
      { title: editor.t("Edit"), icon: editIcon, action: "edit", onClick: (chart) => popup.edit(chart) },
      { title: editor.t("Export PNG"), icon: exportIcon, action: "export", onClick: exportPicture },
      {
        title: editor.t("Delete"),
        icon: deleteIcon,
        action: "delete",
        className: "text-red-600",
        onClick: (chart) => chart.remove(),
      },
    ]);
  }
}
