import { CssBaseline, ThemeProvider } from "@mui/material";
import { type ComponentType, lazy, Suspense } from "react";
import { createRoot } from "react-dom/client";
import { theme } from "#shell/theme";
import { ErrorBoundary } from "./error-boundary.tsx";
import { completeSignPopup } from "./sign-popup.ts";

type Load = () => Promise<{ default: ComponentType }>;

/** What this page can be besides the app, by the `action` in its address. */
const otherStarts: Record<string, Load> = {
  search: () => import("./find-bar.tsx"),
  orgSelect: () => import("#shell/organisations"),
};

const demoStart: Load = () => import("./demo-start.tsx");

async function normalStart() {
  const { prepareStart, SignedInApp } = await import("./signed-in-app.tsx");
  await prepareStart();
  return { default: SignedInApp };
}

/** A page of a demo shows the app in a frame, or hands it a token in the address. */
const isDemo = () => window.parent !== window || window.location.hash.startsWith("#token=");

function chooseStart(): Load {
  const action = new URLSearchParams(window.location.search).get("action") ?? "";
  if (Object.hasOwn(otherStarts, action)) return otherStarts[action] as Load;
  return isDemo() ? demoStart : normalStart;
}

/** Draws the page, unless it only had to finish the signing of a document. */
export function openPage(root: HTMLElement): void {
  if (completeSignPopup()) {
    root.textContent = "You can close this window.";
    return;
  }
  root.className = "app-body";
  const Start = lazy(chooseStart());
  createRoot(root).render(
    <ThemeProvider theme={theme}>
      <CssBaseline />
      <ErrorBoundary>
        <Suspense>
          <Start />
        </Suspense>
      </ErrorBoundary>
    </ThemeProvider>,
  );
}
