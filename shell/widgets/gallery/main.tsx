/*
 * Mounts the gallery page that the `page` query parameter names, inside the theme, or links to all
 * pages if there is no such page.
 */
import "@fontsource/ibm-plex-sans/400.css";
import "@fontsource/ibm-plex-sans/500.css";
import "@fontsource/ibm-plex-sans/600.css";
import "@fontsource/ibm-plex-mono/400.css";
import "@fontsource/ibm-plex-mono/500.css";
import { Box, CssBaseline, ThemeProvider } from "@mui/material";
import { createRoot } from "react-dom/client";
import { theme } from "#shell/theme";
import { pages } from "./pages.tsx";

/**
 * `?page=lists` picks `ListStates`. A name without an entry gives undefined, which leads to the
 * links below.
 */
const Page = pages[new URLSearchParams(location.search).get("page") ?? ""];

createRoot(document.getElementById("root") as HTMLElement).render(
  <ThemeProvider theme={theme}>
    <CssBaseline />
    <Box sx={{ height: "100%", p: 6, overflow: "auto" }}>
      {Page ? (
        <Page />
      ) : (
        Object.keys(pages).map((name) => (
          <p key={name}>
            <a href={`?page=${name}`}>{name}</a>
          </p>
        ))
      )}
    </Box>
  </ThemeProvider>,
);
