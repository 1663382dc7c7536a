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

/**
 * Covers both cases a download page has to draw: a file that exists, with size and counts, and one
 * that does not and lacks those fields.
 */
const DOWNLOADS = {
  available: true,
  version: '0.8.0',
  files: [
    {
      filename: 'Kestrova Setup.exe',
      label: 'Windows',
      size: 94_371_840,
      downloadCount: 1234,
      lastDownloadAt: '2026-12-01T09:00:00Z',
      description: 'Windows 10 이상',
      exists: true,
    },
    { filename: 'Kestrova.dmg', label: 'macOS', exists: false },
  ],
};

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
  // This is the backend's own array, which userOf also searches. Add to it in place; a new array
  // assigned to the backend would leave these handlers with the old one.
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

  // Needs no check of its own: the backend refuses a request without a live session before a
  // forUsers handler runs.
  const keepSession = () => ({ status: 'alive' });

  backend.forAnyone({
    'POST /zentic/home/pellam/api/login': ({ fields }) => {
      const account = accounts.find(({ loginId }) => loginId === fields.loginId);
      if (!account) return refuse(404, '존재하지 않는 사용자입니다.');
      // The test for an empty password comes first, so that a request without one cannot match an
      // account that was registered without one.
      if (!fields.pwd || account.password !== fields.pwd) return refuse(401, '비밀번호가 올바르지 않습니다.');
      return new Reply({
        headers: { ...backend.signIn(account.usrid), 'content-type': 'application/json' },
        text: JSON.stringify({ user: userRecord(account) }),
      });
    },
  });

  /** Whose password a link changes, by the session in which it is opened. @type {Map<string, string>} */
  const resets = new Map();

  backend.forAnyone({
    'POST /zentic/home/pellam/api/user/save': ({ query, fields }) => {
      // The form's names differ from the account's: userName becomes loginId, and nickname becomes
      // name.
      const { userName, nickname: name, email, password } = fields;
      // oauthUserData is JSON text in the query and is parsed only if a provider is named. The
      // profile must then be one that the backend already holds for that provider and email.
      const vouched = query.oauthProvider && JSON.parse(query.oauthUserData);
      const profile = backend.profiles.find(
        (known) => known.provider === query.oauthProvider && known.email === vouched.email,
      );
      if (vouched && !profile) return refuse(403, '확인되지 않은 인증 정보입니다.');
      // A taken login id or email is an ordinary answer with success false, not an error status,
      // and it leaves the accounts as they were.
      if (accounts.some((account) => account.loginId === userName || account.email === email)) {
        return { success: false, alreadyRegistered: true };
      }
      const account = {
        usrid: crypto.randomUUID(),
        loginId: userName,
        password,
        name,
        email,
        userTcd: '001',
      };
      accounts.push(account);
      // Ties the provider's id for this person to the new account, whose own id is a fresh UUID.
      if (profile) backend.linkedUsers.set(profile.id, account.usrid);
      return new Reply({
        headers: { ...backend.signIn(account.usrid), 'content-type': 'application/json' },
        text: JSON.stringify({ success: true, user: userRecord(account) }),
      });
    },
    'POST /zentic/home/pellam/api/forgot-password': ({ fields }) => {
      const account = accounts.find(({ email }) => email === fields.email);
      if (account) {
        // The proof travels in steps: tell() announces the link in place of a mail, opening the
        // link puts the proof into the kestrova_reset cookie, and the reset request below reads it
        // from there to find the account.
        const proof = crypto.randomUUID();
        resets.set(proof, account.usrid);
        backend.tell(`${fields.email}: /openLogin/reset?proof=${proof}`);
      }
      // Nobody learns here who has an account.
      return { data: true };
    },
    'GET /openLogin/reset': ({ query: { proof } }) =>
      resets.has(proof)
        ? new Reply({
            status: 302,
            headers: {
              location: '/reset-password',
              'set-cookie': `kestrova_reset=${proof}; HttpOnly; SameSite=Lax; Path=/`,
            },
          })
        : refuse(403, '만료된 링크입니다.'),
    'POST /zentic/home/pellam/api/reset-password': ({ cookie, fields }) => {
      const proof = /kestrova_reset=([^;]+)/.exec(cookie)?.[1] ?? '';
      // Without a cookie, or with an unknown proof, resets.get gives undefined, which equals no
      // account's id, so the request is refused.
      const account = accounts.find(({ usrid }) => usrid === resets.get(proof));
      if (!account) return refuse(403, 'The link has expired');
      // A proof works once; using it again ends in the refusal above.
      resets.delete(proof);
      account.password = fields.password;
      return { data: true };
    },
    'GET /zentic/home/downloads/': ({ rest }) =>
      rest === 'manifest.json' ? DOWNLOADS : new Reply({ text: 'installer' }),
  });

  backend.forUsers({
    'POST /home/pellam/api/user/save': ({ user, query, fields }) => {
      // The account comes from the session's user, not from the fields sent.
      const account = accounts.find(({ usrid }) => usrid === user);
      if (query.saveGubun !== 'update' || !account) return refuse(400, '존재하지 않는 사용자입니다.');
      const { nickname: name, email, password } = fields;
      if (!name || !email) return { success: false, message: '필수 항목이 없습니다.' };
      // Leaves out the user's own account, so that saving a profile with an unchanged email
      // succeeds.
      if (accounts.some((other) => other !== account && other.email === email)) {
        return { success: false, message: '다른 사용자가 쓰는 이메일입니다.' };
      }
      // Changes the account in place, so other subjects see the new name at once. An empty
      // password keeps the present one.
      Object.assign(account, { name, email, password: password || account.password });
      return { success: true };
    },
    'GET /pellam/api/keep-session': keepSession,
    'GET /zentic/home/pellam/api/keep-session': keepSession,
  });

  // These are registered under the operations path and so also appear in the list that
  // selectApiLst returns.
  backend.addOperations({
    'GET selectUserMnu': () => MENUS.map((mnuNm) => ({ mnuNm, mnuOptCn: '{}' })),
    'GET selectMdlrmdlUser': ({ user }) => ({
      mdlrmdlUser: preferences.has(user) ? [{ usrid: user, ...preferences.get(user) }] : [],
    }),
    'POST saveMdlrmdlUserInfo': ({ user, fields }) => {
      const { usrid, FAV_MNU_CN, FAV_MDLRMDL_CN, USER_CFG_CN } = fields.updatedRows[0];
      // The backend compares a usrid at the top of the fields with the session, but this one lies
      // inside updatedRows and has to be compared here.
      if (usrid !== user) refuse(403, '다른 사용자의 설정입니다.');
      const changed = { favMnuCn: FAV_MNU_CN, favMdlrmdlCn: FAV_MDLRMDL_CN, userCfgCn: USER_CFG_CN };
      // Columns that were not sent keep their stored text: saving FAV_MNU_CN alone leaves
      // userCfgCn as it was. An empty text counts as sent and replaces the old one.
      const sent = Object.entries(changed).filter(([, text]) => text !== undefined);
      preferences.set(user, { ...preferences.get(user), ...Object.fromEntries(sent) });
      return { isSuccess: 'Y' };
    },
  });
}
