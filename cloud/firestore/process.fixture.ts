// A cloud in a process of its own, to be killed or weighed. Its arguments are the port, the data folder, and perhaps a project
// whose first commit kills it, before a trigger has done anything.
import { startCloud } from '../server';

const cloud = await startCloud({ port: Number(process.argv[2]), dataDir: process.argv[3], ownerToken: true });
if (process.argv[4]) cloud.firestore.project(process.argv[4]).onCommit(() => process.kill(process.pid, 'SIGKILL'));
process.send?.(cloud.port);
process.on('message', () => process.send?.(process.memoryUsage.rss()));
process.on('disconnect', () => process.exit());
