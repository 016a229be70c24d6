/*
 * Draws the whole widget from the app component's state: toolbar, page viewer or empty message,
 * filmstrip and loading indicator. It subscribes to the app's store and to the store of its
 * controls, and renders again when either changes. User actions flow back the other way: toolbar
 * commands to the controls, page choices to the app, and shortcuts to both. Apart from remembering
 * the last filmstrip position and viewer, it keeps no state of its own.
 */
import { useEffect, useMemo, useRef } from "react";
import { useStore } from "zustand";
import { type PageCommand, useKeyMap } from "#capture/library";
import { language, namedKeyMap, text } from "../services.ts";
import type { AppComponent } from "../session/app-component.ts";
import { ZRToolbar } from "../toolbar/toolbar.tsx";
import { PageViewerView } from "../viewer/page-viewer-view.tsx";
import { widgetControls } from "../viewer/toolbar-items.ts";
import { ZRFilmstrip } from "./filmstrip.tsx";

export function Layout({ app }: { app: AppComponent }) {
  const { documents, selectedDoc, selectedPage, pageViewer, isLoading, filmstripPosition, notice } = useStore(
    app.store,
  );
  const controls = useStore(app.controls.store);
  // Memoized so that useKeyMap gets the same map in every render for the same app. The handlers
  // read the state when a key is pressed, so the map doesn't go stale.
  const keyMap = useKeyMap({ localmap: useMemo(() => _keyMap(app), [app]) });
  // Any position other than "Bottom" and "None" gives a vertical strip beside the content.
  const isAtBottom = filmstripPosition === "Bottom";
  // False as well when no document is selected or its extraction data is empty.
  const hasEntities = Boolean(selectedDoc?.document?.batchExtractDataInfo.length);
  const container = useRef<HTMLDivElement>(null);
  // A filmstrip that the host moves takes the focus. One that comes with a new batch leaves it where it is.
  const before = useRef({ filmstripPosition, pageViewer });
  useEffect(() => {
    // Nothing happens on the first run, since the ref starts with the current values. Later, the
    // same viewer with a new position moves the focus, while a new viewer doesn't, even if the
    // position changed with it. With the strip at "None" no thumbnail is found and the focus
    // stays.
    if (pageViewer === before.current.pageViewer && filmstripPosition !== before.current.filmstripPosition)
      container.current?.querySelector<HTMLElement>(".zr-thumbnail[aria-selected=true]")?.focus();
    // Updated on every run, whether or not the focus moved. Otherwise, after one new batch, the
    // viewer would never match again and later moves would go unnoticed.
    before.current = { filmstripPosition, pageViewer };
  }, [filmstripPosition, pageViewer]);
  // The spinner is drawn next to the content, not in place of it, so a viewer and filmstrip that
  // are there stay mounted while loading. The page view needs a selected page but the filmstrip
  // doesn't, so the strip can stand beside the empty message.
  return (
    <div
      ref={keyMap}
      className="zr-widget zr-root"
      dir={language.isRtl ? "rtl" : "ltr"}
      aria-busy={isLoading}
    >
      {isLoading && (
        <div className="zr-loading">
          <div className="zr-spinner" role="progressbar" aria-label={text("loading")} />
        </div>
      )}
      <div ref={container} className={isAtBottom ? "zr-container zr-container-bottom" : "zr-container"}>
        <div className="zr-content">
          <ZRToolbar
            elemId="zr-widget-toolbar"
            label={text("toolbar")}
            items={widgetControls(controls, pageViewer !== undefined, hasEntities)}
            minimumItems={3}
            toolbarPlacement="Start"
            iconsOnly
            onClick={app.controls.run}
          />
          <div className={isAtBottom ? "main-section-bottom" : "main-section-other"}>
            {pageViewer && selectedPage ? (
              <PageViewerView elemId="zr-widget-pageviewer" viewer={pageViewer} notice={notice} />
            ) : (
              <p className="zr-empty">{text("empty")}</p>
            )}
          </div>
        </div>
        {pageViewer && filmstripPosition !== "None" && (
          <ZRFilmstrip
            // Its thumbnails are memoized with their texts.
            key={language.currentCulture}
            elemId="zr-widget-filmstrip"
            {...{ documents, selectedPage }}
            viewer={pageViewer}
            isVertical={!isAtBottom}
            onPageSelect={app.onPageSelect}
          />
        )}
      </div>
    </div>
  );
}

/**
 * Zoom and fit shortcuts take the same path as toolbar clicks, through controls.run. The
 * navigation mode goes straight into the controls' store, and page steps and highlight switches go
 * through the app. The two switches negate the state at the moment of the key press.
 */
function _keyMap(app: AppComponent) {
  const { controls } = app;
  const run = (name: PageCommand) => () => controls.run({ name });
  return namedKeyMap({
    "imgwidget.fitpage": run("fitpage"),
    "imgwidget.fitwidth": run("width"),
    "imgwidget.zoomin": run("zoomIn"),
    "imgwidget.zoomout": run("zoomOut"),
    "imgwidget.navigatebyfield": () => controls.store.setState({ navigationMode: "Field" }),
    "imgwidget.navigatebyissue": () => controls.store.setState({ navigationMode: "Error" }),
    "imgwidget.previousnode": () => app.activatePage("Previous"),
    "imgwidget.nextnode": () => app.activatePage("Next"),
    "imgwidget.suggest": () => app.enableZur(!controls.state.suggestHighlight),
    "imgwidget.highlightcaptured": () => app.enableHighlightCaptured(!controls.state.capturedHighlight),
  });
}
