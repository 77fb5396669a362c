// Runs the tests apart from the desktop, and in a network of their own, which no other test, and nothing else on the machine, can
// disturb: the browser breaks off all that it loads whenever an interface comes or goes, such as a Wi-Fi or the one of a container.
import { spawn, spawnSync } from 'node:child_process';
import { fileURLToPath } from 'node:url';
import { hasCommand } from './installPrograms.mjs';

const vitest = fileURLToPath(new URL('../node_modules/vitest/vitest.mjs', import.meta.url));
const command = [process.execPath, vitest, 'run', ...process.argv.slice(2)];

/**
 * Besides loopback there has to be a way out, though it leads nowhere: else the browser takes itself for offline. Neither end
 * gives itself an address of IPv6: that would come a second or two later, when the browser is loading already.
 */
const OPEN_NETWORK = `ip link set lo up
ip link add out type veth peer name nowhere
ip link set out addrgenmode none
ip link set nowhere addrgenmode none
ip addr add 192.0.2.1/24 dev out
ip link set out up
ip link set nowhere up
ip route add default dev out`;

/** What leads to the desktop of whoever runs the tests. They start displays, buses and keyrings of their own. */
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

/** What to put before a command, or nothing where the system lets nobody have a network of their own. */
function ownNetwork() {
  const [user, group] = [process.getuid?.(), process.getgid?.()];
  // Only root may change a network. An ordinary user becomes root of a space of their own for it, and then themselves again.
  const becomeRoot = user === 0 ? ['--net'] : ['--user', '--map-root-user', '--net'];
  const returnToUser = user === 0 ? '' : `unshare --user --map-user=${user} --map-group=${group}`;
  const prefix = ['unshare', ...becomeRoot, 'sh', '-ec', `${OPEN_NETWORK}\nexec ${returnToUser} "$@"`, 'sh'];
  const isPossible = hasCommand('unshare') && spawnSync('unshare', [...prefix.slice(1), 'true']).status === 0;
  return isPossible ? prefix : [];
}
