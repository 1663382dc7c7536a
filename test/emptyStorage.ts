import { deleteDB } from 'idb';

/** Test files run one after the other in the same page: what one of them has stored must not reach the next. */
localStorage.clear();
sessionStorage.clear();
const databases = await indexedDB.databases();
await Promise.all(
  databases.map(
    ({ name = '' }) => new Promise<unknown>((done) => deleteDB(name, { blocked: done }).then(done, done)),
  ),
);
