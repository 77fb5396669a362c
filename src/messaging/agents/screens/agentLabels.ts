/*
 * Gives each Agent status its translation key; the Record type makes a status without one a
 * compile error.
 */
import type { LabelKey } from '../../../i18n/translate';
import type { AgentDefinition } from '../../wire/agents';

export const STATUS_LABELS: Record<AgentDefinition['status'], LabelKey> = {
  active: 'messages.agent.status_active',
  draft: 'messages.agent.status_draft',
  paused: 'messages.agent.status_paused',
  retired: 'messages.agent.status_retired',
};
