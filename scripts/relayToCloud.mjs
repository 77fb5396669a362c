// Shares the cloud of another app. That one listens on a socket in its own folder, where this program is started.
import { connect, createServer } from 'node:net';

createServer((caller) => {
  const cloud = connect('local-cloud.sock');
  const end = () => {
    caller.destroy();
    cloud.destroy();
  };
  caller.on('error', end).on('close', end).pipe(cloud);
  cloud.on('error', end).on('close', end).pipe(caller);
}).listen({ fd: 3 });
