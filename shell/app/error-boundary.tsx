import { Component, type ReactNode } from "react";
import { AppErrorFallback, type AppErrorFallbackProps } from "./app-error-fallback.tsx";

type ErrorBoundaryProps = Omit<AppErrorFallbackProps, "error"> & { children: ReactNode };

/** Shows the error screen if rendering fails. */
export class ErrorBoundary extends Component<ErrorBoundaryProps, { error?: unknown }> {
  override state: { error?: unknown } = {};

  static getDerivedStateFromError(error: unknown) {
    return { error: error ?? {} };
  }

  override render() {
    const { children, ...fallback } = this.props;
    const { error } = this.state;
    return error === undefined ? children : <AppErrorFallback {...fallback} error={error} />;
  }
}
