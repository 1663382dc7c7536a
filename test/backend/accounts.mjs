import { Reply, refuse } from './replies.mjs';

/** @typedef {{ usrid: string, loginId: string, password: string, name: string, email: string, userTcd: string }} Account */

/** Each signs in with his own id as password. */
export const FIRST_USERS = [
  ['user1', '김하나'],
  ['user2', '이두리'],
  ['user3', '박세미'],
  ['demo', '체험'],
];

const MENUS = ['신규', '열기', '저장', '엔터티 추가', '클라우드 열기', '클라우드 저장'];

/** What the server knows of a user; more than a page has any business to keep. @param {Account} account */
export const userRecord = ({ usrid, loginId, name, email, userTcd }) => ({
  usrid,
  loginId,
  userName: loginId,
  name,
  email,
  userTcd,
  pwdHash: `hash-of-${usrid}`,
});

/** Users, their sessions, and what each has set for himself. @param {import('./StandInBackend.mjs').StandInBackend} backend */
export function addAccounts(backend) {
  const { accounts } = backend;
  for (const [id, name] of FIRST_USERS) {
    accounts.push({
      usrid: id,
      loginId: id,
      password: id,
      name,
      email: `${id}@example.com`,
      userTcd: '001',
    });
  }
  /** User id to his menus, favourites and settings, each as text. @type {Map<string, Record<string, string>>} */
  const preferences = new Map();

  const keepSession = () => ({ status: 'alive' });

  backend.forAnyone({
    'POST /zentic/home/pellam/api/login': ({ fields }) => {
      const account = accounts.find(({ loginId }) => loginId === fields.loginId);
      if (!account) return refuse(404, '존재하지 않는 사용자입니다.');
      if (account.password !== fields.pwd) return refuse(401, '비밀번호가 올바르지 않습니다.');
      return new Reply({
        headers: { ...backend.signIn(account.usrid), 'content-type': 'application/json' },
        text: JSON.stringify({ user: userRecord(account) }),
      });
    },
  });

  backend.forUsers({
    'GET /pellam/api/keep-session': keepSession,
    'GET /zentic/home/pellam/api/keep-session': keepSession,
  });

  backend.addOperations({
    'GET selectUserMnu': () => MENUS.map((mnuNm) => ({ mnuNm, mnuOptCn: '{}' })),
    'GET selectMdlrmdlUser': ({ user }) => ({
      mdlrmdlUser: preferences.has(user) ? [{ usrid: user, ...preferences.get(user) }] : [],
    }),
    'POST saveMdlrmdlUserInfo': ({ user, fields }) => {
      const { usrid, FAV_MNU_CN, FAV_MDLRMDL_CN, USER_CFG_CN } = fields.updatedRows[0];
      if (usrid !== user) refuse(403, '다른 사용자의 설정입니다.');
      const changed = { favMnuCn: FAV_MNU_CN, favMdlrmdlCn: FAV_MDLRMDL_CN, userCfgCn: USER_CFG_CN };
      const sent = Object.entries(changed).filter(([, text]) => text !== undefined);
      preferences.set(user, { ...preferences.get(user), ...Object.fromEntries(sent) });
      return { isSuccess: 'Y' };
    },
  });
}
