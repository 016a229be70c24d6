import { create } from "zustand";
import type { TransferPart } from "./transfer-part.ts";

/** A running upload or download, as the tray shows it. */
export interface Transfer {
  id: string;
  /** Such as "Download Inspection video.mp4". */
  title: string;
  /** Percent. */
  progress: number;
  /** Empty if the file isn't split. */
  parts: readonly TransferPart[];
  cancel(): void;
  /** Sends a part again that failed. */
  retry?(part: TransferPart): void;
}

export const useTransfers = create<{ transfers: readonly Transfer[] }>(() => ({ transfers: [] }));

export const addTransfer = (transfer: Transfer): void =>
  useTransfers.setState(({ transfers }) => ({ transfers: [...transfers, transfer] }));

/** Milliseconds between updates of the tray. Progress events come far more often. */
const interval = 300;

const pendingChanges = new Map<string, Partial<Transfer>>();

export function updateTransfer(id: string, changes: Partial<Transfer>): void {
  if (pendingChanges.size === 0) setTimeout(showChanges, interval);
  pendingChanges.set(id, { ...pendingChanges.get(id), ...changes });
}

function showChanges(): void {
  const changes = new Map(pendingChanges);
  pendingChanges.clear();
  useTransfers.setState(({ transfers }) => ({
    transfers: transfers.map((transfer) => ({ ...transfer, ...changes.get(transfer.id) })),
  }));
}

export const endTransfer = (id: string): void =>
  useTransfers.setState(({ transfers }) => ({
    transfers: transfers.filter((transfer) => transfer.id !== id),
  }));
