// Loaded into the host of a tested app: requests to the fixed port of the cloud reach the cloud of the test.
const originalFetch = globalThis.fetch;
globalThis.fetch = (input, init) =>
  originalFetch(
    typeof input === 'string' || input instanceof URL
      ? String(input).replace('http://127.0.0.1:8080', `http://127.0.0.1:${process.env.MAPPED_CLOUD_PORT}`)
      : input,
    init,
  );
