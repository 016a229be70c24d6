import { CssBaseline, ThemeProvider } from "@mui/material";
import { useState } from "react";
import { flushSync } from "react-dom";
import { createRoot } from "react-dom/client";
import { nextPaint, timeWork } from "#base/frames";
import { theme } from "#shell/theme";
import { SchemaEditor } from "../schema-editor.tsx";
import type { Schemas } from "../schema-edits.ts";

function Editor({ initial }: { initial: Schemas }) {
  const [schemas, setSchemas] = useState(initial);
  return <SchemaEditor value={schemas} onChange={setSchemas} onValidity={() => {}} />;
}

/** The page's work to open the editor for a form of `count` properties, and for each typed digit of a limit. */
async function measureEditor(count: number): Promise<{ opening: number; typing: number[] }> {
  const names = Array.from({ length: count }, (_, index) => `property${index}`);
  const schema = {
    type: "object",
    properties: Object.fromEntries(names.map((name) => [name, { type: "string", title: name }])),
    required: names.filter((_, index) => index % 3 === 0),
  };
  const container = document.createElement("div");
  container.style.cssText = "height: 900px; overflow: auto";
  document.body.replaceChildren(container);
  const root = createRoot(container);
  const opening = await timeWork(async () => {
    flushSync(() =>
      root.render(
        <ThemeProvider theme={theme}>
          <CssBaseline />
          <Editor initial={{ schema, additionalSchemas: [] }} />
        </ThemeProvider>,
      ),
    );
    await nextPaint();
  });
  container.querySelector<HTMLElement>('[aria-label="Details of property5"]')?.click();
  await nextPaint();
  container.querySelector<HTMLElement>(".details input")?.focus();
  const typing: number[] = [];
  for (let digit = 1; digit <= 8; digit++) {
    typing.push(
      await timeWork(async () => {
        document.execCommand("insertText", false, String(digit));
        await nextPaint();
      }),
    );
  }
  const [input] = container.querySelectorAll<HTMLInputElement>(".details input");
  if (input?.value !== "12345678") throw new Error(`The limit is "${input?.value}"`);
  root.unmount();
  return { opening, typing };
}

Object.assign(window, { measureEditor });
