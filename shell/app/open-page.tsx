import { CssBaseline, ThemeProvider } from "@mui/material";
import { type ComponentType, lazy, Suspense } from "react";
import { createRoot } from "react-dom/client";
import { ignoreStrayClicks } from "#base/clicks";
import { ignoreComposingKeys } from "#base/keys";
import { theme } from "#shell/theme";
import { ErrorBoundary } from "./error-boundary.tsx";
import { keepHeldEnter } from "./held-enter.ts";
import { keepNumbersWhileScrolling } from "./number-scrolling.ts";
import { ignoreRepeatedRemovals } from "./repeated-removals.ts";
import { keepSeparatorsMovable } from "./separator-drags.ts";
import { completeSignPopup } from "./sign-popup.ts";
import { ignoreStrayFiles } from "./stray-files.ts";
import { ignoreTypingOnButtons } from "./typing-on-buttons.ts";

/** What the page can show. Each is a chunk of its own. */
type Start = () => Promise<{ default: ComponentType }>;

const app: Start = () => import("./app-start.tsx");
const demo: Start = () => import("./demo-start.tsx");
const findBar: Start = () => import("./find-bar.tsx");
const organisations: Start = () => import("./organisation-start.tsx");

function chooseStart(): Start {
  const query = new URLSearchParams(window.location.search);
  // Only the main window's address has a version. A deep link must not replace the app there.
  const action = query.has("version") ? null : query.get("action");
  if (action === "search") return findBar;
  if (action === "orgSelect") return organisations;
  // A demo page shows the app in a frame, or hands it a token in the address.
  const inDemo = window.parent !== window || /^#token=./.test(window.location.hash);
  return inDemo ? demo : app;
}

/** Renders the page, unless it is a signing popup that only has to close. */
export function openPage(root: HTMLElement): void {
  if (completeSignPopup()) {
    root.textContent = "You can close this window.";
    return;
  }
  root.className = "app-body";
  ignoreStrayClicks(window);
  ignoreRepeatedRemovals();
  ignoreComposingKeys(window);
  keepHeldEnter();
  ignoreTypingOnButtons();
  keepNumbersWhileScrolling();
  ignoreStrayFiles();
  keepSeparatorsMovable();
  const start = chooseStart();
  const Content = lazy(start);
  createRoot(root).render(
    <ThemeProvider theme={theme}>
      <CssBaseline />
      <ErrorBoundary
        {...(start === organisations
          ? { unnamed: "Error in the org application", signInAddress: "/?action=orgSelect" }
          : { unnamed: "Error in the application", signInAddress: "/?forcelogin=true" })}
      >
        <Suspense>
          <Content />
        </Suspense>
      </ErrorBoundary>
    </ThemeProvider>,
  );
}
