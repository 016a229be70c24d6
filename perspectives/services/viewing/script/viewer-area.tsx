import { CircularProgress, styled } from "@mui/material";
import { type ReactNode, useEffect, useId, useRef, useState } from "react";
import { isMac } from "#base/keys";
import { UnsavedGuard, useSaveKey, whileSaving } from "#shell/widgets";
import { TransientButton } from "../transient-button.tsx";
import { Viewer } from "./viewer.ts";
import { loadViewerScript } from "./viewer-script.ts";

export interface HostedViewer {
  elementId: string;
  /** There once the script has loaded and is initialized. */
  viewer?: Viewer;
  /** Why the script didn't load. */
  problem?: string;
  retry(): void;
}

/** Loads and initializes a viewer that lives as long as the component, which renders its `ViewerArea`. */
export function useViewer(withSearch: boolean): HostedViewer {
  const elementId = useId();
  const [attempt, setAttempt] = useState(0);
  const [state, setState] = useState<Pick<HostedViewer, "viewer" | "problem">>({});
  // biome-ignore lint/correctness/useExhaustiveDependencies: a new attempt loads again.
  useEffect(() => {
    const life = new AbortController();
    const { signal } = life;
    setState({});
    void loadViewerScript(elementId, signal).then(async (loaded) => {
      if (signal.aborted) return;
      if (!loaded.ok) {
        console.error(loaded.reason);
        return setState({ problem: loaded.reason });
      }
      const viewer = new Viewer(loaded.data, signal);
      await viewer.initViewerApi(withSearch);
      if (!signal.aborted) setState({ viewer });
    });
    return () => life.abort();
  }, [elementId, withSearch, attempt]);
  return { ...state, elementId, retry: () => setAttempt(attempt + 1) };
}

const Area = styled("div")(({ theme }) => ({
  position: "relative",
  flex: 1,
  minHeight: 0,
  borderTop: `1px solid ${theme.vars.palette.line}`,
  "& > div": { position: "absolute", inset: 0 },
  "& > [data-own-keys]": { isolation: "isolate", outline: "none" },
  "& > .cover": {
    display: "grid",
    placeContent: "safe center",
    justifyItems: "center",
    gap: 12,
    padding: 24,
    overflow: "auto",
    color: theme.vars.palette.soft,
    background: theme.vars.palette.sunken,
  },
  "& .problem": { color: theme.vars.palette.failed },
  // On paper a screen is only as high as its lists, which leaves no room for what the viewer says there.
  "@media print": { position: "fixed", inset: 0 },
}));

interface ViewerAreaProps {
  hosted: HostedViewer;
  /** Shown in place of the viewer, while it has nothing to show. */
  cover?: ReactNode;
}

/** The viewer's element. It asks before markups that aren't saved, or an export that runs, get lost. */
export function ViewerArea({ hosted: { elementId, viewer, problem, retry }, cover }: ViewerAreaProps) {
  const element = useRef<HTMLDivElement>(null);
  const [hasChanges, setHasChanges] = useState(false);
  const [exports, setExports] = useState(0);
  const isDirty = useRef(false);
  useEffect(() => {
    let endSave = () => {};
    const awaitSave = () => whileSaving(() => new Promise<void>((resolve) => (endSave = resolve)));
    viewer?.listen("markupsDirty", (detail) => {
      isDirty.current = Boolean(detail);
      setHasChanges(isDirty.current);
    });
    viewer?.listen("markupsSaving", (isSaving) => (isSaving ? void awaitSave() : endSave()));
    viewer?.listen("exporting", (hasBegun) =>
      setExports((count) => Math.max(count + (hasBegun ? 1 : -1), 0)),
    );
    return () => endSave();
  }, [viewer]);
  // The viewer hears only of keys that are pressed in it. Who stays after the question below has the focus elsewhere.
  useSaveKey(element, () => {
    if (element.current?.contains(document.activeElement)) return;
    const keys = { key: "s", ctrlKey: !isMac(), metaKey: isMac() };
    element.current?.firstElementChild?.dispatchEvent(new KeyboardEvent("keydown", keys));
  });
  const shown = problem ? (
    <>
      <span className="problem" role="alert">
        {problem}
      </span>
      <TransientButton onClick={retry}>Try again</TransientButton>
    </>
  ) : (
    cover || (!viewer && <CircularProgress size={24} aria-label="Loading the viewer" />)
  );
  const isCovered = Boolean(shown);
  useEffect(() => {
    const { activeElement } = document;
    const isInControl = activeElement instanceof HTMLElement && activeElement.tabIndex >= 0;
    // The pages take the focus from it.
    if (!isCovered && !isInControl) element.current?.focus();
  }, [isCovered]);
  return (
    <Area>
      {/* A panel opens over the viewer, which then still has the markups that were given up for it. */}
      {/* biome-ignore lint/a11y/noStaticElementInteractions: it only hears of the viewer's focus */}
      <div
        ref={element}
        id={elementId}
        data-own-keys
        tabIndex={-1}
        inert={isCovered}
        onFocus={() => setHasChanges(isDirty.current)}
      />
      {shown && <div className="cover">{shown}</div>}
      <UnsavedGuard hasChanges={hasChanges} onDiscard={() => setHasChanges(false)}>
        The document has markups that aren't saved.
      </UnsavedGuard>
      <UnsavedGuard hasChanges={exports > 0} onDiscard={() => setExports(0)}>
        The document is still being exported. Leaving now cancels that.
      </UnsavedGuard>
    </Area>
  );
}

/** A bar above a `ViewerArea`, or above other content that fills the screen. */
export const Column = styled("div")({
  display: "flex",
  flexDirection: "column",
  flex: 1,
  minWidth: 0,
  minHeight: 0,
  outline: "none",
});
