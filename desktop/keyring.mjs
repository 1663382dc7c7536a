import { randomBytes } from 'node:crypto';

/**
 * Prints the application's secret from the system's keyring, which gets one when it has none. A process of its own,
 * because a locked keyring never answers.
 */
const { Entry } = await import('@napi-rs/keyring');
// Without this, Linux may choose a keyring that is empty after the next start of the machine.
const entry = new Entry('Kestrova', 'api-keys', { linux: { store: 'secret-service' } });
const secret = entry.getPassword() ?? randomBytes(32).toString('base64');
entry.setPassword(secret);
process.stdout.write(secret);
