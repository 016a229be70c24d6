const format: Intl.DateTimeFormatOptions = {
  year: "numeric",
  month: "short",
  day: "numeric",
  hour: "numeric",
  minute: "numeric",
  hour12: true,
};

function formatOne(value: unknown, locale: string | undefined): string {
  const date = new Date(value as string | number | Date);
  return Number.isNaN(date.getTime()) ? String(value) : date.toLocaleString(locale, format);
}

/** Date and time in the browser's language, such as "Jun 16, 2025, 9:41 AM". Each entry of a list ends with ", ". */
export function formatDateTimes(value: unknown, isList: boolean, locale?: string): string {
  if (value === undefined || value === null || value === "") return "";
  if (isList && Array.isArray(value)) return value.map((one) => `${formatOne(one, locale)}, `).join("");
  return formatOne(value, locale);
}
