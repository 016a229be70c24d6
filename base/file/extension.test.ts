import { expect, test } from "vitest";
import { savedName } from "./extension.ts";

test.each([
  ["Minutes 30.12.2026", "application/pdf", "Minutes 30.12.2026.pdf"],
  ["Letter to Dr. Müller", "text/plain; charset=utf-8", "Letter to Dr. Müller.txt"],
  ["Brown & Co.", "image/png", "Brown & Co.png"],
  ["archive.7z", "application/zip", "archive.7z"],
  ["web.config", "text/plain", "web.config"],
  ["Minutes", "application/pdf", "Minutes"],
  ["Fassung 1.2", "application/x-own", "Fassung 1.2"],
])("%s of the type %s is saved as %s", (name, type, saved) => expect(savedName(name, type)).toBe(saved));
