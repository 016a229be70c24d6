/*
 * Turns scanner operations into requests to the imaging service, on top of the session that
 * ScanSession keeps. Plain operations go through the inherited call, which rejects unless
 * createSession has succeeded before. The fitting setters first read a tag's choices, then let the
 * tag-fitting functions pick a value the scanner accepts, and send that one. They resolve to false
 * when no value was found, but a request that the service refuses rejects with a VDRError.
 */
import type { Compression, FileType } from "../batch/image-file.ts";
import type { PageSize } from "../batch/scanner-options.ts";
import {
  ErrorCode,
  ResponseType,
  type ScanServiceResponse,
  SettingsChunkKind,
  type TagChoices,
  Tags,
} from "./protocol.ts";
import { ScanSession } from "./scan-session.ts";
import {
  describeChoices,
  fitBrightness,
  fitContrast,
  fitInteger,
  fitPageSize,
  fitResolution,
  type OnInvalid,
} from "./tag-fitting.ts";
import { VDRError } from "./vdr-error.ts";

/** In UTF-16 code units. */
const settingsChunkLength = 1024;

type Answer = Promise<ScanServiceResponse<"Common">>;

/**
 * The client of the imaging service that drives the scanners of one host. The setters that fit a value to the
 * scanner's choices give false when the tag offers nothing usable.
 */
export class ScanService extends ScanSession {
  /** Compares three parts. Of a longer version the third part doesn't count. */
  static compareVersions(a: string, b: string): number {
    const partsOf = (version: string) => {
      const parts = version.split(".").map((part) => Number.parseInt(part, 10) || 0);
      return parts.length > 3 ? parts.toSpliced(2, 1) : parts;
    };
    const [first, second] = [partsOf(a), partsOf(b)];
    // Missing parts count as 0, so 1.2 equals 1.2.0. The first sign that isn't 0 decides, and
    // without one the versions are equal.
    const signs = [0, 1, 2].map((index) => Math.sign((first[index] ?? 0) - (second[index] ?? 0)));
    return signs.find(Boolean) ?? 0;
  }

  /** `imageId` is the image's number in its job, or its id in the session. */
  getImageUrl(
    scanJobId: string | number,
    imageId: string | number,
    fileType?: FileType,
    compression?: Compression,
    width?: number,
    height?: number,
    withAnnotations = true,
  ): string {
    // Just the empty string is refused, as it would leave a gap in the path; the number 0 passes.
    if (scanJobId === "") throw new VDRError("scanJobId is invalid");
    if (imageId === "") throw new VDRError("imageId is invalid");
    const annotations = withAnnotations ? "all" : "none";
    // Undefined options vanish from the query, and each remaining one brings its own ampersand, so
    // the query begins with "?&".
    const query = Object.entries({ filetype: fileType, compression, width, height, annotations })
      .map(([name, value]) => (value === undefined ? "" : `&${name}=${value}`))
      .join("");
    // The type of imageId decides: the number 3 gives image/5/3 for job 5, while a string is an id
    // and needs the session in the path.
    const scope = typeof imageId === "number" ? "image" : this.sessionId;
    return `${this.serviceUrl}v2/${scope}/${scanJobId}/${imageId}?${query}`;
  }

  getScannerList(): Promise<ScanServiceResponse<"ScannerList">> {
    return this.call("scanners", ResponseType.ScannerList);
  }

  loadScannerByName(name: string): Promise<ScanServiceResponse<"LoadScanner">> {
    return this.call("loadscanner", ResponseType.LoadScanner, { body: { ScannerName: name } });
  }

  unloadScanner(): Answer {
    // The empty body matters: a call with a body is sent as POST, and one without as GET.
    return this.call("unloadscanner", ResponseType.Common, { body: {} });
  }

  /** Settles when the user has closed the driver's settings dialog. */
  showScannerUi(): Answer {
    // The timeout of 0 lifts the usual limit of a minute, since the user may keep the dialog open
    // for longer.
    return this.call("showscannerui", ResponseType.Common, { body: {}, timeout: 0 });
  }

  getScannerSettings(): Promise<ScanServiceResponse<"ScannerSettings">> {
    return this.call("settings", ResponseType.ScannerSettings);
  }

  /** Passes the driver's setting text in pieces, and gives the answer to the last one. */
  async setScannerSettings(settings: string): Answer {
    // Checked before Begin is sent, so blank text never starts a transfer.
    if (!settings.trim()) throw new VDRError("settings are empty");
    const send = (Kind: SettingsChunkKind, SettingString: string) =>
      this.call("settings", ResponseType.Common, { body: { Kind, SettingString } });
    await send(SettingsChunkKind.Begin, "");
    let start = 0;
    // Each piece is awaited, which keeps them in order. The strict comparison leaves at least one
    // character for AppendLast: 2048 characters go as 1024 and 1024, not as two full pieces and an
    // empty one.
    for (; start + settingsChunkLength < settings.length; start += settingsChunkLength)
      await send(SettingsChunkKind.Append, settings.slice(start, start + settingsChunkLength));
    return send(SettingsChunkKind.AppendLast, settings.slice(start));
  }

  getTag(tag: number): Promise<ScanServiceResponse<"Tag">> {
    return this.call(`tags/${tag}`, ResponseType.Tag);
  }

  setTagInteger(tag: number, value: number, flag = 0): Answer {
    return this.#setTag(tag, { IntegerValue: value }, flag);
  }

  setTagRational(tag: number, numerator: number, denominator: number): Answer {
    return this.#setTag(tag, { IntegerValue: numerator, DenominatorValue: denominator });
  }

  setTagString(tag: number, value: string): Answer {
    return this.#setTag(tag, { StringValue: value });
  }

  /** `value` is a percentage or a member of `Brightness`. */
  async setBrightness(value: number): Promise<boolean> {
    // A scanner without this tag makes getTag reject, and the setter with it, unlike the setters
    // that use #optionalChoices.
    const { choices } = (await this.getTag(Tags.TAG_BRIGHTNESS)).content;
    return this.#setFitted(Tags.TAG_BRIGHTNESS, choices, (...given) => fitBrightness(value, ...given));
  }

  async setContrast(value: number): Promise<boolean> {
    const { choices } = (await this.getTag(Tags.TAG_CONTRAST)).content;
    return this.#setFitted(Tags.TAG_CONTRAST, choices, (...given) => fitContrast(value, ...given));
  }

  async setResolution(dpi: number, tag: number): Promise<boolean> {
    const { choices } = (await this.getTag(tag)).content;
    // A numerator and a denominator, spread into setTagRational below: 600 and 2 ask for 300 dpi.
    const resolution = choices && fitResolution(dpi, choices);
    return resolution ? isAccepted(this.setTagRational(tag, ...resolution)) : false;
  }

  async setPageSize(pageSize: PageSize): Promise<boolean> {
    const choices = await this.#optionalChoices(Tags.TAG_PAGESIZE);
    const name = choices && fitPageSize(pageSize, choices);
    return name ? isAccepted(this.setTagString(Tags.TAG_PAGESIZE, name)) : false;
  }

  /**
   * The fallback goes to fitInteger along with the value: with the choices 1 and 2, a value of 5
   * and a fallback of 2 send 2, while the single choice 1 sends nothing.
   */
  async _setTagInteger(tag: number, value: number, flag = 0, fallback?: number): Promise<boolean> {
    const choices = await this.#optionalChoices(tag);
    return this.#setFitted(tag, choices, (...given) => fitInteger(value, fallback, ...given), flag);
  }

  /** Null also when the scanner lacks the tag. */
  async #optionalChoices(tag: number): Promise<TagChoices | null> {
    try {
      return (await this.getTag(tag)).content.choices;
    } catch (error) {
      // Just a missing tag becomes null. A lost session or a timeout must still reach the caller.
      if (error instanceof VDRError && error.status === ErrorCode.TagNotFound) return null;
      throw error;
    }
  }

  async #setFitted(
    tag: number,
    choices: TagChoices | null,
    fitValue: (choices: TagChoices, onInvalid: OnInvalid) => number | undefined,
    flag = 0,
  ): Promise<boolean> {
    // Ends in false without a request when there are no choices. A value that fitValue reports as
    // invalid is traced together with the choices, so the log explains a substitute or a false.
    if (!choices) return false;
    const value = fitValue(choices, (invalid) =>
      this.log.trace(
        `Tag ${tag} doesn't accept ${invalid}: ${describeChoices(choices)}`,
        "ScanService.setTag",
      ),
    );
    // Compared with undefined because 0 is a proper tag value.
    return value !== undefined && isAccepted(this.setTagInteger(tag, value, flag));
  }

  /**
   * The parameters are capitalised because their names become the keys of the JSON body.
   */
  #setTag(tag: number, Value: object, Flag = 0): Answer {
    return this.call(`tags/${tag}`, ResponseType.Common, { body: { Value, Flag } });
  }
}

const isAccepted = async (answer: Answer) => (await answer).status >= 0;
