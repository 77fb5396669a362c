// Runs the tests apart from the desktop, and in their own network namespace, so that other tests and programs can't
// disturb them: the browser aborts all requests when a network interface appears or disappears, such as Wi-Fi or that
// of a container.
import { spawn, spawnSync } from 'node:child_process';
import { fileURLToPath } from 'node:url';
import { hasCommand } from './installPrograms.mjs';

const vitest = fileURLToPath(new URL('../node_modules/vitest/vitest.mjs', import.meta.url));
const command = [process.execPath, vitest, 'run', ...process.argv.slice(2)];

/**
 * Besides loopback, the network needs a default route, even one that leads nowhere. Otherwise the browser considers
 * itself offline. Automatic IPv6 addresses are off: they would appear a second or two later, while the browser is
 * already loading.
 */
const OPEN_NETWORK = `ip link set lo up
ip link add out type veth peer name nowhere
ip link set out addrgenmode none
ip link set nowhere addrgenmode none
ip addr add 192.0.2.1/24 dev out
ip link set out up
ip link set nowhere up
ip route add default dev out`;

/** These lead to the user's desktop. The tests start their own displays, buses and keyrings. */
const DESKTOP_VARIABLES = [
  'DBUS_SESSION_BUS_ADDRESS',
  'DISPLAY',
  'KDE_SESSION_VERSION',
  'WAYLAND_DISPLAY',
  'XDG_CURRENT_DESKTOP',
  'XDG_RUNTIME_DIR',
];

for (const name of DESKTOP_VARIABLES) delete process.env[name];
const [program = '', ...args] = [...ownNetwork(), ...command];
const tests = spawn(program, args, { stdio: 'inherit' });
tests.on('exit', (code) => process.exit(code ?? 1));

/** Returns the command prefix that creates the network namespace, or an empty list if the system doesn't allow it. */
function ownNetwork() {
  const [user, group] = [process.getuid?.(), process.getgid?.()];
  // Only root may set up a network. Other users become root in a user namespace for it, and then themselves again.
  const becomeRoot = user === 0 ? ['--net'] : ['--user', '--map-root-user', '--net'];
  const returnToUser = user === 0 ? '' : `unshare --user --map-user=${user} --map-group=${group}`;
  const prefix = ['unshare', ...becomeRoot, 'sh', '-ec', `${OPEN_NETWORK}\nexec ${returnToUser} "$@"`, 'sh'];
  const isPossible = hasCommand('unshare') && spawnSync('unshare', [...prefix.slice(1), 'true']).status === 0;
  return isPossible ? prefix : [];
}
