/*
 * Wraps the app in its theme and in the provider of the sign-in.
 */
import { CssBaseline, ThemeProvider } from "@mui/material";
import { useState } from "react";
import { AuthProvider } from "react-oauth2-code-pkce";
import { signInConfig } from "#shell/signin";
import { theme } from "#shell/theme";
import { App } from "./app.tsx";

export function AppRoot() {
  // Passed as a function, so the configuration is made for the first render and later renders
  // reuse the same object.
  const [config] = useState(signInConfig);
  return (
    <ThemeProvider theme={theme}>
      <CssBaseline />
      <AuthProvider authConfig={config}>
        <App />
      </AuthProvider>
    </ThemeProvider>
  );
}
