import { imApi } from '../client/imApi';
import type { ImSession } from '../client/imInstallation';
import { createImCommandId } from '../client/imRequests';
import { captureImScope, failureOf, isCurrentScope, reportSyncFailure } from '../imRuntime';
import type { GetIm, ImGroupActions, ImGroupPinWindow, SetIm } from '../imState';
import { EMPTY_PIN_WINDOW } from '../initialImState';
import { CanonicalWriteSettlement } from '../recovery/requestGuards';
import { DesiredStateReconciler } from './desiredStateReconciler';
import { isOpenGroup, refreshGroupConversation } from './groupConversation';
import { withInstallationRecovery } from './installationRecovery';
import { pinLoadTokens, pins } from './reconcilers';

export function groupPinActions(
  set: SetIm,
  get: GetIm,
): Pick<ImGroupActions, 'loadGroupMessagePins' | 'setGroupMessagePin'> {
  const isPinned = (id: string, messageId: string) =>
    get().groupMessagePinWindows[id]?.items.some(({ message }) => message.id === messageId) ?? false;
  const change = (id: string, changes: Partial<ImGroupPinWindow>) =>
    set(({ groupMessagePinWindows: windows }) => ({
      groupMessagePinWindows: { ...windows, [id]: { ...(windows[id] ?? EMPTY_PIN_WINDOW), ...changes } },
    }));

  /** The latest load of each Group, while it is running. The results of earlier loads are ignored. */
  const loads = new Map<string, Promise<void>>();

  async function load(id: string, session: ImSession): Promise<void> {
    const token = pinLoadTokens.begin(id);
    change(id, { status: 'loading' });
    const { reply, session: answered } = await withInstallationRecovery(get, set, session, (it) =>
      imApi.groupMessagePins(it, id),
    );
    if (!pinLoadTokens.owns(id, token) || get().session !== answered || !isOpenGroup(get, id)) return;
    if (reply.success) {
      change(id, { items: reply.data.items, status: 'ready', failure: null });
      return;
    }
    if (reply.error.code === 'NOT_FOUND') await refreshGroupConversation(get, set, answered, id);
    if (isOpenGroup(get, id)) change(id, { status: 'error', failure: failureOf(reply) });
  }

  /**
   * Waits for the load whose result counts, without starting another one: two callers would otherwise keep superseding
   * each other's loads forever.
   */
  async function untilLoaded(id: string, isWanted: () => boolean): Promise<void> {
    while (isWanted() && get().groupMessagePinWindows[id]?.status === 'loading') {
      await (loads.get(id) ?? get().loadGroupMessagePins(id, true));
    }
  }

  return {
    async loadGroupMessagePins(id, force = false) {
      const { session, groupMessagePinWindows } = get();
      const status = groupMessagePinWindows[id]?.status;
      if (!session || !isOpenGroup(get, id) || (!force && (status === 'loading' || status === 'ready'))) return;
      const loading = load(id, session).finally(() => {
        if (loads.get(id) === loading) loads.delete(id);
      });
      loads.set(id, loading);
      await loading;
    },

    async setGroupMessagePin(id, messageId, pinned) {
      const scope = captureImScope(get());
      const mayPin = get().conversations[id]?.capabilities.includes('message.pin');
      if (!scope || !mayPin) return false;
      const isWanted = () => isCurrentScope(scope, get()) && isOpenGroup(get, id);
      await untilLoaded(id, isWanted);
      if (!isWanted() || get().groupMessagePinWindows[id]?.status !== 'ready') return false;
      const isShown = () => get().groupMessagePinWindows[id]?.status === 'ready' && isPinned(id, messageId) === pinned;

      const key = `${id}|${messageId}`;
      const known = pins.get(key);
      if (known) return (await known.setDesired(pinned)) && isShown();

      const settlement = new CanonicalWriteSettlement();
      const pin = new DesiredStateReconciler<boolean, boolean>({
        canonical: isPinned(id, messageId),
        selected: (canonical) => canonical,
        async request(wanted) {
          const options = { pinned: wanted, idempotencyKey: createImCommandId() };
          const reply = await imApi.setGroupMessagePin(scope.session, id, messageId, options);
          if (!isWanted()) return wanted;
          if (!reply.success) throw new PinError(reply.error.code || 'GROUP_PIN_MUTATION_FAILED');
          settlement.noteCanonicalWriteSuccess();
          await get().loadGroupMessagePins(id, true);
          // The feed reports the change, too, and its load can supersede this one.
          await untilLoaded(id, isWanted);
          if (!isWanted()) return wanted;
          if (get().groupMessagePinWindows[id]?.status !== 'ready') throw new PinError('GROUP_PIN_REFRESH_FAILED');
          if (isPinned(id, messageId) !== wanted) throw new PinError('GROUP_PIN_CANONICAL_MISMATCH');
          return wanted;
        },
        project: () => {},
        failed: (error) => reportSyncFailure(get, set, scope, (error as PinError).code ?? 'GROUP_PIN_MUTATION_FAILED'),
      });
      pins.set(key, pin);
      try {
        const hasSucceeded = await pin.setDesired(pinned);
        if (settlement.settle(isWanted())) void get().recoverDifference();
        return hasSucceeded && isShown();
      } finally {
        if (pins.get(key) === pin) pins.delete(key);
      }
    },
  };
}

class PinError extends Error {
  constructor(readonly code: string) {
    super(code);
  }
}
