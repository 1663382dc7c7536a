import { readAsDataUrl } from '@/core/support/readAsDataUrl';
import { xmlText } from '@/core/support/xmlText';
import type { Size } from '@/model/records/nodes';

export interface PictureFrame extends Size {
  /** Where the element stands in the picture, as a CSS transform. */
  transform?: string;
  background?: string;
}

const dataUrls = new Map<string, Promise<string>>();

/** A file of the page as text that a picture can hold; it is fetched once. */
function toDataUrl(url: string): Promise<string> {
  let known = dataUrls.get(url);
  if (!known) {
    known = fetch(url)
      .then((answer) => answer.blob())
      .then(readAsDataUrl);
    known.catch(() => dataUrls.delete(url));
    dataUrls.set(url, known);
  }
  return known;
}

const FILE = /url\((["']?)(?!data:|#)([^"')]+)\1\)/g;

/** `css` with the fonts and pictures it names inside it; one that can't be read stays out. */
async function withFiles(css: string, base: string): Promise<string> {
  const files = new Map<string, string>();
  const found = new Set([...css.matchAll(FILE)].map((match) => match[2]));
  await Promise.all(
    [...found].map(async (path) => {
      try {
        files.set(path, await toDataUrl(new URL(path, base).href));
      } catch {
        files.set(path, '');
      }
    }),
  );
  return css.replace(FILE, (_whole, _quote, path: string) => `url("${files.get(path) ?? ''}")`);
}

/** All style rules of the page as one text. */
async function pageStyles(hasFonts: boolean): Promise<string> {
  const sheets = Array.from(document.styleSheets, (sheet) => {
    const rules = Array.from(sheet.cssRules).filter((rule) => hasFonts || !(rule instanceof CSSFontFaceRule));
    const css = rules.map((rule) => rule.cssText).join('\n');
    return withFiles(css, sheet.href ?? document.baseURI);
  });
  return (await Promise.all(sheets)).join('\n');
}

/** Empty copies of everything around `element`, so that rules that look at its surroundings still hold. */
function withSurroundings(element: Element, content: Element): Element {
  let copy = content;
  for (let outer = element.parentElement; outer; outer = outer.parentElement) {
    const shell = document.createElement('div');
    for (const { name, value } of outer.attributes) if (name !== 'id') shell.setAttribute(name, value);
    // How the window is looked at and worked in at the moment is no part of a picture.
    shell.classList.remove(...[...shell.classList].filter((name) => name.startsWith('is-')));
    shell.style.cssText = 'display: contents';
    shell.append(copy);
    copy = shell;
  }
  return copy;
}

/** Does `work` while the page counts as light and has no contrast theme; it is back before anything is drawn. */
function inTheLight<Result>(work: () => Result): Result {
  const { classList, style } = document.documentElement;
  const isDark = classList.contains('dark');
  classList.remove('dark');
  style.forcedColorAdjust = 'none';
  try {
    return work();
  } finally {
    style.forcedColorAdjust = '';
    if (isDark) classList.add('dark');
  }
}

/**
 * A copy of `element` as it stands now, in light colours. The page may change as soon as this returns; `toSvg` makes the
 * picture from the copy. Another `copy` takes its place, with all that the page's rules say about that.
 */
export const captureElement = (
  element: HTMLElement,
  frame: PictureFrame,
  copy = element.cloneNode(true) as HTMLElement,
) => inTheLight(() => frameCopy(element, frame, copy));

function frameCopy(element: HTMLElement, frame: PictureFrame, copy: HTMLElement) {
  const images = Array.from(copy.querySelectorAll('img'));
  copy.style.transform = frame.transform ?? 'none';
  copy.style.transformOrigin = '0 0';
  const box = document.createElement('div');
  box.append(copy);
  // The page's font, its colour and where its lines break are set by rules for its root, which a picture doesn't have.
  const { font, color, wordBreak, overflowWrap } = getComputedStyle(element);
  Object.assign(box.style, {
    font,
    color,
    wordBreak,
    overflowWrap,
    forcedColorAdjust: 'none',
    position: 'relative',
    overflow: 'hidden',
    width: `${frame.width}px`,
    height: `${frame.height}px`,
    background: frame.background ?? 'transparent',
  });
  const content = withSurroundings(element, box);
  const rootClass = document.documentElement.className;

  return {
    /** Reading the page's fonts holds it up for a moment; without them the texts are in those of the system. */
    async toSvg(hasFonts = true): Promise<string> {
      await Promise.all(
        images.map(async (image) => {
          if (image.src && !image.src.startsWith('data:')) image.src = await toDataUrl(image.src);
        }),
      );
      const style = document.createElement('style');
      // A picture must not show a moment in the middle of a movement.
      style.textContent = `${await pageStyles(hasFonts)}\n* { transition: none !important; animation: none !important; }`;
      content.prepend(style);
      const svg = document.createElementNS('http://www.w3.org/2000/svg', 'svg');
      svg.setAttribute('width', String(frame.width));
      svg.setAttribute('height', String(frame.height));
      svg.setAttribute('class', rootClass);
      const holder = document.createElementNS('http://www.w3.org/2000/svg', 'foreignObject');
      holder.setAttribute('width', '100%');
      holder.setAttribute('height', '100%');
      holder.append(content);
      svg.append(holder);
      return xmlText(new XMLSerializer().serializeToString(svg));
    },
  };
}
