const CLAIM = /(?:삭제|추가|수정|변경|생성|연결)(?:했|되었|하였|완료)/;

/** Whether the language model says that something has been changed. */
export const claimsChange = (reply: string): boolean => CLAIM.test(reply);
