import { userRecord } from './accounts.mjs';
import { Reply, refuse } from './replies.mjs';

/** @typedef {{ provider: string, id: string, email: string, name: string, picture: string }} Profile */

/** Whom a provider knows. Two of them have an account here. @type {(Profile & { usrid?: string })[]} */
const PEOPLE = [
  {
    provider: 'google',
    id: 'g-1',
    email: 'user1@gmail.example',
    name: '김하나',
    picture: '',
    usrid: 'user1',
  },
  { provider: 'google', id: 'g-2', email: 'new@gmail.example', name: '최새롬', picture: '' },
  { provider: 'naver', id: 'n-1', email: 'user2@naver.example', name: '이두리', picture: '', usrid: 'user2' },
  { provider: 'naver', id: 'n-2', email: 'new@naver.example', name: '정처음', picture: '' },
];

/** @param {string} text */
const escaped = (text) => text.replaceAll('&', '&amp;').replaceAll('"', '&quot;').replaceAll('<', '&lt;');

/** The sign-in pages of Google and Naver. @param {import('./StandInBackend.mjs').StandInBackend} backend */
export function addProviders(backend) {
  /** The proofs that were handed out, each good for one time. @type {Map<string, Profile>} */
  const proofs = new Map();
  /** Who has signed up through a provider, by the provider's id. */
  const linked = backend.linkedUsers;
  for (const { id, usrid } of PEOPLE) if (usrid) linked.set(id, usrid);

  /** @param {string} provider @param {string} heading @param {(proof: string) => string} returnTo */
  const choosePerson = (provider, heading, returnTo) => {
    const rows = PEOPLE.filter((person) => person.provider === provider).map((person) => {
      const proof = crypto.randomUUID();
      proofs.set(proof, person);
      return `<p><a href="${escaped(returnTo(proof))}">${person.name} (${person.email})</a></p>`;
    });
    const text = `<!DOCTYPE html><html lang="ko"><meta charset="utf-8"><title>${heading}</title><h1>${heading}</h1>${rows.join('')}</html>`;
    return new Reply({ headers: { 'content-type': 'text/html; charset=utf-8' }, text });
  };

  /** Whom a proof stands for, and his account if he has one. @param {unknown} proof */
  const lookUp = (proof) => {
    const profile = proofs.get(String(proof)) ?? refuse(401, '알 수 없는 인증 정보입니다.');
    proofs.delete(String(proof));
    const account = backend.accounts.find(({ usrid }) => usrid === linked.get(profile.id));
    if (account) return { success: true, usrid: account.usrid };
    const { usrid: _, ...oauthData } = /** @type {Profile & { usrid?: string }} */ (profile);
    backend.profiles.push(oauthData);
    return { success: false, needsSignUp: true, oauthData };
  };

  /** @param {unknown} proof */
  const signIn = (proof) => {
    const found = lookUp(proof);
    const account = backend.accounts.find(({ usrid }) => usrid === found.usrid);
    if (!account) return found;
    return new Reply({
      headers: { ...backend.signIn(account.usrid), 'content-type': 'application/json' },
      text: JSON.stringify({
        success: true,
        token: `token-${crypto.randomUUID()}`,
        user: userRecord(account),
      }),
    });
  };

  backend.forAnyone({
    'GET /o/oauth2/v2/auth': ({ query: { redirect_uri, state } }) =>
      choosePerson('google', 'Google 계정 선택', (token) => {
        const hash = new URLSearchParams({ access_token: token, token_type: 'Bearer', state });
        return `${redirect_uri}#${hash}`;
      }),
    'GET /oauth2.0/authorize': ({ query: { redirect_uri, state } }) =>
      choosePerson(
        'naver',
        '네이버 로그인',
        (code) => `${redirect_uri}?${new URLSearchParams({ code, state })}`,
      ),
    'POST /zentic/home/api/google-login': ({ fields }) => lookUp(fields.access_token),
    'POST /zentic/home/api/naver-login': ({ fields }) => lookUp(fields.code),
    'POST /zentic/home/pellam/api/google-login': ({ fields }) => signIn(fields.access_token),
    'POST /zentic/home/pellam/api/naver-login': ({ fields }) => signIn(fields.code),
  });
}
