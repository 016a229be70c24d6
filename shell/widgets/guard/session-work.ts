import { guardWindow } from "../window-guard.ts";

/** Work that outlasts its screen, but neither the window nor the session. */
interface SessionWork {
  title: string;
  end(): void;
}

const running = new Set<SessionWork>();

/**
 * Has signing out ask first, like closing the window, until the returned function is called. `stop` ends the work
 * before the session.
 */
export function guardSession(title: string, stop?: () => void): () => void {
  const releaseWindow = guardWindow();
  const release = () => {
    releaseWindow();
    running.delete(work);
  };
  const work: SessionWork = {
    title,
    end() {
      stop?.();
      release();
    },
  };
  running.add(work);
  return release;
}

/** The titles of the work that would be lost with the session. */
export const listSessionWork = (): string[] => [...running].map(({ title }) => title);

export function endSessionWork(): void {
  for (const work of running) work.end();
}
