import http from 'node:http';
import { syncBuiltinESMExports } from 'node:module';

// Loaded into the host of a tested app: requests to the fixed port of the cloud reach the cloud of the test.
const { MAPPED_CLOUD_PORT = '' } = process.env;
const originalRequest = http.request;
http.request = (/** @type {any} */ url, /** @type {any} */ options) => {
  const mapped = new URL(url);
  if (mapped.host === '127.0.0.1:8080') mapped.port = MAPPED_CLOUD_PORT;
  return originalRequest(mapped, options);
};
syncBuiltinESMExports();
