// A cloud in a process of its own, to be killed or weighed. Its arguments are the port and the data folder.
import { startCloud } from '../server';

const cloud = await startCloud({ port: Number(process.argv[2]), dataDir: process.argv[3], ownerToken: true });
process.send?.(cloud.port);
process.on('message', () => process.send?.(process.memoryUsage.rss()));
process.on('disconnect', () => process.exit());
