import type { ReactNode } from 'react';
import { useLocale } from '../../../i18n/localeStore';
import { type LabelKey, translate } from '../../../i18n/translate';
import { useImStore } from '../../imStore';
import { nameOf } from '../../nameOf';
import type { ImGroupRole } from '../../wire/conversations';
import type { ImGroupService } from '../../wire/timeline';
import './ServiceLine.css';

const TEXTS: Record<ImGroupService['kind'], string> = {
  'im.group.created': 'messages.group.service_created',
  'im.group.member_joined': 'messages.group.service_joined',
  'im.group.member_rejoined': 'messages.group.service_rejoined',
  'im.group.member_role_changed': 'messages.group.service_role_changed',
  'im.group.member_removed': 'messages.group.service_removed',
  'im.group.message_pinned': 'messages.group.service_message_pinned',
  'im.group.message_unpinned': 'messages.group.service_message_unpinned',
};

export const ROLE_LABELS: Record<ImGroupRole, LabelKey> = {
  owner: 'messages.group.role_owner',
  admin: 'messages.group.role_admin',
  member: 'messages.group.role_member',
};

/** Says what a member has done to the Group. */
export function ServiceLine({ service }: { service: ImGroupService }) {
  const { t } = useLocale();
  const viewerId = useImStore((state) => state.viewer?.id);
  const whoIs = (actor: ImGroupService['subject']) =>
    actor && (actor.id === viewerId ? t('messages.group.you') : nameOf(actor));
  const parts: Record<string, ReactNode> = {
    name: <b dir="auto">{whoIs(service.actor)}</b>,
    actor: <b dir="auto">{whoIs(service.actor)}</b>,
    // "You" would be wrong as an object in some languages, or in the middle of a sentence.
    subject: <b dir="auto">{service.subject && nameOf(service.subject)}</b>,
    title: <b dir="auto">{service.title}</b>,
    role: service.role && t(ROLE_LABELS[service.role]),
  };
  // Translated without values, so that the placeholders remain and can be replaced by elements.
  const pieces = translate(TEXTS[service.kind]).split(/\{(\w+)\}/);
  return (
    <p className="qv-im-service" dir="auto">
      {pieces.map((piece, index) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: the pieces of one text never move
        <span key={index}>{index % 2 === 1 ? parts[piece] : piece}</span>
      ))}
    </p>
  );
}
