import { refuse } from './replies.mjs';

/** The standard dictionaries. @param {import('./StandInBackend.mjs').StandInBackend} backend */
export function addDictionary(backend) {
  /** @type {Record<string, string>[]} */
  const words = [];
  /** @type {Record<string, string>[]} */
  const infotypes = [];

  /** @param {Record<string, string>[]} list @param {string} name */
  const register =
    (list, name) =>
    ({ fields }) => {
      if (!fields[name] || !fields.표준명) refuse(400, '이름이 없습니다.');
      if (list.some((each) => each[name] === fields[name] && each.표준명 === fields.표준명)) {
        return { status: 'fail', message: '이미 등록되어 있습니다.' };
      }
      list.push(fields);
      return { status: 'success' };
    };

  backend.forUsers({
    'POST /mdlrmdl/std/wdSave': register(words, 'wdNm'),
    'POST /mdlrmdl/std/inftpSave': register(infotypes, 'inftpNm'),
  });
}
