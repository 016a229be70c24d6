/** One byte range of a file that is transferred in parts. */
export interface TransferPart {
  /** Position in the list of parts. */
  id: number;
  /** Set if the part is a whole file among several. */
  name?: string;
  start: number;
  /** Exclusive. */
  end: number;
  /** "downloading" or "uploading", then "complete", "error" or what the storage service says. "" before the start. */
  status: string;
  /** Percent. */
  progress: number;
  /** The downloaded bytes. */
  data: Blob | null;
}

export interface FileSplit {
  /** 0 if the file isn't split. */
  partSize: number;
  lastPartSize: number;
  parts: TransferPart[];
}

const megabyte = 1024 * 1024;

/** Cuts a file of `size` bytes into parts of so many megabytes; one that isn't larger than a part stays whole. */
export function splitFile(size: number, megabytes: number): FileSplit {
  const partSize = Math.ceil(megabytes * megabyte);
  if (size <= partSize) return { partSize: 0, lastPartSize: size, parts: [] };
  const parts = Array.from({ length: Math.ceil(size / partSize) }, (_, id) => ({
    id,
    start: id * partSize,
    end: Math.min((id + 1) * partSize, size),
    status: "",
    progress: 0,
    data: null,
  }));
  return { partSize, lastPartSize: size - (parts.length - 1) * partSize, parts };
}

/** Overall progress in percent. Failed parts count as 0. */
export const totalProgress = (parts: readonly TransferPart[]): number => {
  const size = parts.at(-1)?.end ?? 0;
  const arrived = parts
    .filter(({ status }) => status !== "error")
    .reduce((sum, { start, end, progress }) => sum + (end - start) * progress, 0);
  return size === 0 ? 0 : Math.floor(arrived / size);
};
