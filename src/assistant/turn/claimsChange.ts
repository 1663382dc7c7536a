const CLAIM = /(?:삭제|추가|수정|변경|생성|연결)(?:했|되었|하였|완료)/;

/** Whether the language model says that something has been changed. */
export const claimsChange = (reply: string): boolean => CLAIM.test(reply);

const DONE = /완료|(?<!못|못 |실패)(?:했|하였)습니다|(?<!없)었습니다|[됐웠겼꿨뒀쳤줬놨렸]습니다/;

/** Whether it says, in whichever words, that it has done what it was asked for: "만들었습니다", "작업을 마쳤습니다". */
export const claimsSuccess = (reply: string): boolean => claimsChange(reply) || DONE.test(reply);
