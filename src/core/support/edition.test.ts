/*
 * Checks which menu codes each build hides, by running a full list of codes through
 * `isMenuVisible` and comparing what is left.
 */
import { expect, test } from 'vitest';
import { type Deployment, type Edition, isMenuVisible } from './edition';

const ALL =
  'O S IE EE E REL IR NR UR LD PD MD PC IM PF KVX GS N CO CS CP ID CA MC DT OP SG GM MA CEA RI EC CK ES SI SN SW ST SD QA QI MR ENR ANR RRA QM AC STA ED'.split(
    ' ',
  );

/**
 * The filter keeps the order of `ALL`, so the expected lists must follow it too.
 */
const hiddenIn = (edition: Edition, deployment: Deployment) =>
  ALL.filter((code) => !isMenuVisible(code, { edition, deployment }));

test('the desktop build hides only the commands that need the server', () => {
  expect(hiddenIn('modeler', 'standalone')).toEqual(['CO', 'CS', 'CP']);
});

test('a viewer analyses but makes no models, a developer the other way round', () => {
  expect(hiddenIn('viewer', 'cloud')).toEqual('N CO CS CP ID CA MC DT OP SG GM QM'.split(' '));
  expect(hiddenIn('developer', 'cloud')).toEqual(
    'MA CEA RI EC CK ES SI SN SW ST SD QA QI MR ENR ANR RRA QM'.split(' '),
  );
});
