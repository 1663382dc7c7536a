type ClassValue = string | false | null | undefined;

/** Joins the class names that apply. */
export function classNames(...values: ClassValue[]): string {
  return values.filter(Boolean).join(' ');
}

const COLOR =
  /^(bg|text|border|ring)-(\(--[a-z0-9-]+\)|[a-z]+-\d{2,3}\b|white|black|transparent|current|inherit)/;
const MEASURE = /^(h|w)-/;
const TEXT_SIZE = /^text-(xs|sm|base|lg|\d?xl)\b/;

/** What a utility class sets, such as "dark:bg"; nothing for classes that never compete. */
function target(className: string): string | undefined {
  const end = className.lastIndexOf(':') + 1;
  const utility = className.slice(end);
  const property = TEXT_SIZE.test(utility)
    ? 'text-size'
    : (COLOR.exec(utility) ?? MEASURE.exec(utility))?.[1];
  return property && className.slice(0, end) + property;
}

/**
 * A control's own classes with the caller's behind them. Of two utilities for one property the style
 * sheet's order would decide, so the control gives up those that the caller names.
 */
export function withOverrides(own: string, className: string | undefined): string {
  if (!className) return own;
  const named = new Set(className.split(/\s+/).map(target));
  const kept = own.split(/\s+/).filter((name) => {
    const property = target(name);
    return !property || !(named.has(property) || named.has(property.replace(/(hover|active|focus):/, '')));
  });
  return [...kept, className].join(' ');
}
