import type { Invoice } from "./invoice.ts";
import type { Topic } from "./prose.ts";

/** Describes a sample file's content. The same sample always gives the same bytes. */
export interface Sample {
  format: "pdf" | "jpg" | "png" | "tif" | "txt" | "json" | "csv" | "docx" | "xlsx";
  /** File size in bytes. It must fit the content; the rest is padding. */
  size: number;
  title: string;
  facts: Record<string, string>;
  topic: Topic;
  /** For PDFs and TIFFs: the text in place of the topic's, or an invoice in place of all else. */
  paragraphs?: string[];
  invoice?: Invoice;
  /** Varies pictures and measurements of the same kind. */
  variant: number;
}

/** A repeatable source of numbers from 0 to below 1. */
export function randomFrom(seed: number): () => number {
  let state = seed + 0x9e3779b9;
  return () => {
    state = Math.imul(state ^ (state >>> 16), 0x21f0aaad);
    state = Math.imul(state ^ (state >>> 15), 0x735a2d97);
    state ^= state >>> 15;
    return (state >>> 0) / 2 ** 32;
  };
}
