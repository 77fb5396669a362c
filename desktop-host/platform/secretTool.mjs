import { spawn } from 'node:child_process';
import { setTimeout } from 'node:timers/promises';

const MAX_TRIES = 3;
/**
 * Errors of KDE's wallet in about one of a hundred calls, mostly because a random number of the connection begins with
 * a zero byte.
 */
const UNLUCKY = /public key size is invalid|Received invalid secret|Can't find session/;
/** Errors of GNOME's keyring until it has started. Only its own name on the bus is there so early. */
const STARTING = /does not exist at path|is not implemented on interface/;
const START_LIMIT_MS = 10_000;
const START_INTERVAL_MS = 100;
/** Printed when the user has refused to create KDE's wallet. `secret-tool` would then wait forever. */
const REFUSED = /unexpected result type/;

/**
 * Resolves to the output of `secret-tool`, which is empty if the secret doesn't exist. Rejects if the service can't be
 * reached. Use `search` instead of `lookup`, whose output is also empty after an unlucky call.
 * @param {string[]} args
 * @param {{ input?: string, timeoutMs: number, service?: string }} options `service`: its name on the bus
 * @returns {Promise<string>}
 */
export async function secretTool(args, options) {
  const startLimit = Date.now() + START_LIMIT_MS;
  for (let tries = 1; ; tries += 1) {
    const { status, output, complaint } = await runTool(args, options);
    if (STARTING.test(complaint) && Date.now() < startLimit) {
      await setTimeout(START_INTERVAL_MS);
      continue;
    }
    if (UNLUCKY.test(complaint) && tries < MAX_TRIES) continue;
    const foundNothing = status === 1 && !complaint;
    if (status === 0 || foundNothing) return output.trim();
    throw new Error(complaint.trim() || 'The secret service does not answer');
  }
}

/**
 * @param {string[]} args
 * @param {{ input?: string, timeoutMs: number, service?: string }} options
 * @returns {Promise<{ status: number | null, output: string, complaint: string }>}
 */
function runTool(args, { input = '', timeoutMs, service = process.env.QUORVANEL_WALLET }) {
  return new Promise((resolve, reject) => {
    // With a display but no message bus, the tool would start its own bus and leave it running.
    const { DISPLAY: _, ...env } = process.env;
    env.LC_ALL = 'C.UTF-8'; // its messages would be translated
    if (service) env.SECRET_SERVICE_BUS_NAME = service;
    const tool = spawn('secret-tool', args, { stdio: 'pipe', timeout: timeoutMs, env });
    const stop = () => tool.kill(); // it may be waiting for the user
    process.once('exit', stop);
    let output = '';
    let complaint = '';
    tool.stdout.on('data', (text) => {
      output += text;
    });
    tool.stderr.on('data', (text) => {
      complaint += text;
      if (REFUSED.test(complaint)) tool.kill();
    });
    tool.on('error', reject);
    tool.on('close', (status) => {
      process.off('exit', stop);
      resolve({ status, output, complaint });
    });
    tool.stdin.on('error', () => {}); // the tool exited without reading; its exit status says why
    tool.stdin.end(input);
  });
}
