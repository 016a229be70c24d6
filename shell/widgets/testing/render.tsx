/*
 * Mounts content into a fresh box on the page with the app's theme and base styles, and registers
 * its own clean-up with the running test.
 */
import { CssBaseline, ThemeProvider } from "@mui/material";
import type { ReactNode } from "react";
import { createRoot } from "react-dom/client";
import { onTestFinished } from "vitest";
import { theme } from "#shell/theme";

/** Shows something as the app would, until the test ends. */
export function render(content: ReactNode): void {
  const box = document.createElement("div");
  document.body.append(box);
  const root = createRoot(box);
  // Unmounting comes first, so that effects clean up while their elements are still in the page.
  onTestFinished(() => {
    root.unmount();
    box.remove();
  });
  root.render(
    <ThemeProvider theme={theme}>
      <CssBaseline />
      <div style={{ width: 1000, height: 500 }}>{content}</div>
    </ThemeProvider>,
  );
}
