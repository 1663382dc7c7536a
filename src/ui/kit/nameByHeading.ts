let lastId = 0;

/** Names a surface after its first heading, so that a screen reader tells one from another. */
export function nameByHeading(surface: Element | null) {
  const heading = surface?.querySelector('h1, h2, h3, h4, h5, h6');
  if (!surface || !heading) return;
  if (surface.hasAttribute('aria-label') || surface.hasAttribute('aria-labelledby')) return;
  heading.id ||= `surface-name-${++lastId}`;
  surface.setAttribute('aria-labelledby', heading.id);
}
