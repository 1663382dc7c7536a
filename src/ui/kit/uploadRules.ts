/**
 * The list after `chosen` files were added to `listed` ones. A full list stays as it is, except that a
 * limit of one file means the last chosen.
 */
export function addFiles(listed: File[], chosen: File[], limit: number | undefined): File[] {
  if (!limit || listed.length < limit) return [...listed, ...chosen];
  return limit === 1 ? chosen : listed;
}

/** What `beforeUpload` answers: go on, refuse, or refuse with the reason. */
export type UploadVerdict = boolean | string | undefined;

/** The message for a refusal, if there is one to show. */
export function refusalText(verdict: UploadVerdict): string | undefined {
  if (verdict === false) return 'Upload Failed!';
  return typeof verdict === 'string' && verdict ? verdict : undefined;
}
