/*
 * Guards translations whose exact wording must not drift. The table lists the fixed texts by
 * language code and key, and one test per listed language loads that language's catalogue and
 * compares. A catalogue may hold more keys than are listed here, but a listed text that is changed
 * or removed fails the test. To settle a wording, add it under its language; to change a settled
 * one, edit the catalogue and this table together.
 */
import { expect, test } from 'vitest';
import type { Catalogue } from './catalogues';

/**
 * Vite expands the pattern at build time into an object that maps each path, such as
 * './de/catalogue.ts', to a function that imports the file on demand. The import option makes that
 * function resolve to the export named catalogue instead of the whole module. The star stands for
 * one folder name, so a new language folder with a catalogue.ts is picked up without a change
 * here.
 */
const translations = import.meta.glob<Catalogue>('./*/catalogue.ts', { import: 'catalogue' });

/** Texts whose wording is settled letter for letter, however a translator might put them today. */
const quotedTexts: Record<string, Catalogue> = {
  de: {
    'messages.picker.category.people': 'Emojis & Personen',
    'messages.picker.category.nature': 'Tiere & Natur',
    'messages.picker.category.foods': 'Essen & Trinken',
    'messages.picker.category.activity': 'Aktivitäten',
    'messages.picker.category.places': 'Reisen & Orte',
    'messages.picker.category.objects': 'Objekte',
    'messages.picker.category.symbols': 'Symbole',
    'messages.picker.category.flags': 'Flaggen',
    'messages.group.pin.action': 'Nachricht anheften',
    'messages.group.pin.remove': 'Nachricht lösen',
    'messages.group.pin.pinned': 'Nachricht angeheftet.',
    'messages.group.pin.unpinned': 'Nachricht gelöst.',
    'messages.group.service_message_pinned': '{actor} hat eine Nachricht angeheftet',
    'shell.area.messages': 'IM',
    'messages.agent.nav': 'Agents',
    'messages.agent.version_label': 'Version {version}',
    'slash.category.debug': 'Debug',
    'slash.debug.toast': 'Toast',
    'image.create.category.illustration': 'Illustration',
    'image.create.template.poster': 'Poster',
    'web.rail.width_standard': 'Standard',
    'model_profile.meta.vision': 'Vision',
    'community.nav.community': 'Community',
    'community.profile.bio': 'Bio',
    'community.optional': 'Optional',
    'community.report.details': 'Details',
    'messages.error.generic': 'Prüfe die Verbindung und versuche es erneut.',
    'messages.agent.directory_title': 'Deine Agents',
    'community.artifact.you': 'Du',
    'slash.cmd.files_desc': 'Dateien oder Fotos an deine Nachricht anhängen',
    'messages.agent.empty_title': 'Erstelle deinen ersten KI-Teamkollegen',
    'chat.action.delete_confirm_title': 'Diese Nachricht löschen?',
    'chat.input.placeholder': 'Frag mich alles…',
    'chat.input.placeholder_reply': 'Antworten…',
    'image.create.template.use': 'Stil „{style}“ verwenden',
    'chat.input.voice.stop_tooltip': 'Stoppen & transkribieren',
    'messages.agent.provenance': 'KI · {model} · v{version}',
    'community.publish.selected_count': '{count} ausgewählt',
    'messages.direct.cloud': 'Cloud Direkt',
    'auth.desktop_oauth.opening': '{provider} wird im Browser geöffnet…',
    'community.moderation.assigned_elsewhere': '{reviewer} zugewiesen. Nur dieser Moderator kann handeln.',
    'community.profile.card_label': 'Profil von {name}',
    'chat.input.vision.switch_action': 'Zu {model} wechseln',
    'community.participation.body':
      'Tritt {space} bei, um zu antworten, zu reagieren oder Quorvanel aufzurufen. Speichern ist auch ohne Beitritt möglich.',
    'image.create.template.selected': 'Stil „{style}“ ausgewählt',
    'messages.agent.token_budget': 'Bis zu {input} Eingabe- · {output} Ausgabe-Token',
    'messages.agent.direct_budget':
      'Pro Antwort: bis zu {input} Eingabe-Token, {output} Ausgabe-Token, {seconds} Sek. und {cost}.',
    'chat.collapse.summary': '≈{count} Wörter · zum Ausklappen klicken',
    'messages.group.pin.jump': 'Angeheftete Nachricht {current} von {total}. Zur Nachricht.',
    'desktop.update.downloading_percent': 'Download… {percent}%',
    'desktop.boot.failed_body':
      'Schließen und öffnen Sie die App erneut. Ihre lokalen Unterhaltungen wurden nicht geändert.',
    'desktop.update.title': 'Quorvanel-Update',
    'messages.interaction.copy_text': 'Text kopieren',
    'messages.reply.jump_to': 'Zur ursprünglichen Nachricht',
    'community.notification.zibbo_title': 'Quorvanel-Antwort ist bereit',
  },
};

// Each entry becomes a test named after its code, so 'de' runs as "de keeps its quoted texts".
// Languages without an entry in the table are not checked.
test.each(Object.entries(quotedTexts))('%s keeps its quoted texts', async (code, quoted) => {
  // The path is built to equal a glob key: 'de' gives './de/catalogue.ts'. If no such catalogue
  // exists, the optional call yields undefined and the comparison below fails, so a mistyped code
  // cannot pass unnoticed.
  const texts = await translations[`./${code}/catalogue.ts`]?.();
  // Compares a subset: keys found only in the catalogue are ignored, while each quoted string must
  // be equal character for character. Placeholders such as {count} are compared as raw text, so
  // renaming one fails too, as does swapping the typographic quotes or the ellipsis for plain
  // characters.
  expect(texts).toMatchObject(quoted);
});
