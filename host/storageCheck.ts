import { statSync } from 'node:fs';
import { join } from 'node:path';
import { checkStorage } from './storage.ts';

/*
 * Reads a storage from end to end, in a process of its own: damage may end the process that meets it, whatever it does
 * about errors. Ends with code 3 for a storage that is none.
 */
const [path = ''] = process.argv.slice(2);
try {
  if (statSync(join(path, 'data.mdb')).size === 0) process.exit(3);
  checkStorage(path);
  process.exit();
} catch (error) {
  console.error(error);
  process.exit(/MDB_/.test(String(error)) ? 3 : 1);
}
