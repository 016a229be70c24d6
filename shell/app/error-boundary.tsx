import { Component, type ReactNode } from "react";
import { AppErrorFallback } from "./app-error-fallback.tsx";

/** Shows the error screen in place of a page that broke while it was drawn. */
export class ErrorBoundary extends Component<{ children: ReactNode }, { error: unknown }> {
  override state = { error: undefined };

  static getDerivedStateFromError(error: unknown) {
    return { error: error ?? new Error() };
  }

  override render() {
    return this.state.error === undefined ? (
      this.props.children
    ) : (
      <AppErrorFallback error={this.state.error} />
    );
  }
}
