/*
 * Sets up the providers that the viewer's components rely on, with the store outermost, and loads
 * the main viewer on demand.
 */
import { lazy, Suspense } from "react";
import { theme, type ViewerStore } from "#viewer/store";
import {
  FailedPublicationModalHost,
  KeyboardNavigationProvider,
  ShadowRootProvider,
  StoreContext,
  Stylesheet,
  useSelector,
} from "#viewer/ui";

/**
 * React's lazy expects a module with a default export, so the named one is wrapped.
 */
const MainViewer = lazy(async () => ({ default: (await import("./main-viewer.tsx")).MainViewer }));

/** The viewer's tree. The store carries the texts too. */
export function ViewerRoot({ store }: { store: ViewerStore }) {
  // The theme's stylesheet stands inside the shadow root because :host matches only from there,
  // and outside Suspense so that it does not wait for the main viewer.
  return (
    <StoreContext value={store}>
      <ShadowRootProvider>
        <ThemeVariables />
        <KeyboardNavigationProvider>
          <Suspense>
            <MainViewer />
            <FailedPublicationModalHost />
          </Suspense>
        </KeyboardNavigationProvider>
      </ShadowRootProvider>
    </StoreContext>
  );
}

function ThemeVariables() {
  const variables = Object.entries(useSelector(theme.select)).map(([name, value]) => `${name}: ${value};`);
  return <Stylesheet css={`:host { ${variables.join(" ")} }`} />;
}
