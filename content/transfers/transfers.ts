import { create } from "zustand";
import type { TransferPart } from "./transfer-part.ts";

/** A file on its way, as the tray at the foot of the library shows it. */
export interface Transfer {
  id: string;
  /** Such as "Download Inspection video.mp4". */
  title: string;
  /** Percent. */
  progress: number;
  /** None while the file travels whole. */
  parts: readonly TransferPart[];
  cancel(): void;
  /** Sends a part again that failed. */
  retry?(part: TransferPart): void;
}

export const useTransfers = create<{ transfers: readonly Transfer[] }>(() => ({ transfers: [] }));

export const addTransfer = (transfer: Transfer): void =>
  useTransfers.setState(({ transfers }) => ({ transfers: [...transfers, transfer] }));

/** Milliseconds between two looks of the tray. Parts report far more often than anybody can read. */
const interval = 300;

const unshown = new Map<string, Partial<Transfer>>();

export function updateTransfer(id: string, changes: Partial<Transfer>): void {
  if (unshown.size === 0) setTimeout(showChanges, interval);
  unshown.set(id, { ...unshown.get(id), ...changes });
}

function showChanges(): void {
  const changes = new Map(unshown);
  unshown.clear();
  useTransfers.setState(({ transfers }) => ({
    transfers: transfers.map((transfer) => ({ ...transfer, ...changes.get(transfer.id) })),
  }));
}

export const endTransfer = (id: string): void =>
  useTransfers.setState(({ transfers }) => ({
    transfers: transfers.filter((transfer) => transfer.id !== id),
  }));
