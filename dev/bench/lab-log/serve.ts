// Serves all records of a lab, in the form in which a new computer downloads them at its first start. `sync.ts` runs this file in
// a separate process. It passes the number of records, and receives the server's address as a message.
import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import { makeLabLog } from './visits.ts';

const entries = await makeLabLog(Number(process.argv[2]));
const body = Buffer.from(JSON.stringify({ position: String(entries.length), entries }));
const server = createServer((_, answer) => {
  answer.writeHead(200, { 'content-type': 'application/json', 'content-length': body.length }).end(body);
});
server.listen(0, '127.0.0.1', () => process.send?.(`http://127.0.0.1:${(server.address() as AddressInfo).port}`));
