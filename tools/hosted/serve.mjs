// For the bundle's test: loads it as the hosted service does, serves each HTTPS function on a port of its own, and tells its parent.
import { once } from 'node:events';
import { createRequire } from 'node:module';
import { http } from '@google-cloud/functions-framework';
import { getTestServer } from '@google-cloud/functions-framework/testing';

const [ports, endpoints] = [{}, {}];
for (const [name, handler] of Object.entries(createRequire(import.meta.url)(process.argv[2]))) {
  endpoints[name] = handler.__endpoint;
  if (!endpoints[name].httpsTrigger) continue;
  http(name, handler);
  const server = getTestServer(name);
  await once(server.listen(0, '127.0.0.1'), 'listening');
  ports[name] = server.address().port;
}
process.send({ ports, endpoints });
