/** The only form in which a key may be shown or logged. A short one would give itself away by its ends. */
export const maskApiKey = (key: string | undefined): string =>
  key && key.length > 11 ? `${key.slice(0, 7)}...${key.slice(-4)}` : '****';
