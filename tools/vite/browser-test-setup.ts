import { vi } from "vitest";

// Test files take turns in the same few pages, in no fixed order. Each begins with empty storage.
localStorage.clear();
sessionStorage.clear();

// Their own second is too short on a busy machine, and no setting changes it.
const { waitFor, waitUntil } = vi;
vi.waitFor = (callback, options = 10_000) => waitFor(callback, options);
vi.waitUntil = (callback, options = 10_000) => waitUntil(callback, options);
