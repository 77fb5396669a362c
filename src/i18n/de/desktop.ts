/**
 * German text for the desktop app's startup, updates, sign-in recovery and the binding of older
 * local profiles to an account. Slots in braces must keep their names: {percent} takes a bare
 * number, since the string adds the sign, so 42 reads "Download… 42%". The profile recovery bodies
 * differ by cause, and the damaged one describes setting the file aside, which has its own button
 * label. Many bodies promise that no local data was changed, deleted or uploaded, so a change to
 * that behaviour must be checked against them. The current_account phrase is worded so that it
 * also reads correctly where {account} stands.
 */
export const desktop = {
  'desktop.boot.loading': 'Quorvanel wird geladen…',
  'desktop.boot.keyring':
    'Dein System fragt jetzt vielleicht nach einem Passwort für den Schlüsselbund. Damit speichert Quorvanel deine Anmeldung verschlüsselt.',
  'desktop.boot.failed_title': 'Quorvanel konnte nicht vollständig starten',
  'desktop.boot.failed_body':
    'Schließen und öffnen Sie die App erneut. Ihre lokalen Unterhaltungen wurden nicht geändert.',
  'desktop.update.title': 'Quorvanel-Update',
  'desktop.update.description': 'Nach einer neueren signierten Quorvanel-Version suchen.',
  'desktop.update.available_short': 'Update verfügbar',
  'desktop.update.restart_ready': 'Zum Aktualisieren neu starten',
  'desktop.update.downloading_percent': 'Download… {percent}%',
  'desktop.update.checking': 'Suche nach Updates…',
  'desktop.update.available': 'Quorvanel {version} ist verfügbar.',
  'desktop.update.downloading': 'Das signierte Update wird geladen. Sie können Quorvanel weiter verwenden.',
  'desktop.update.ready': 'Quorvanel {version} kann installiert werden.',
  'desktop.update.up_to_date': 'Quorvanel {version} ist aktuell.',
  'desktop.update.unsupported': 'Updates gibt es nur in einer installierten macOS-Version.',
  'desktop.update.release_notes': 'Versionshinweise',
  'desktop.update.release_notes_empty': 'Diese Version enthält Verbesserungen und Fehlerbehebungen.',
  'desktop.update.later': 'Später',
  'desktop.update.download': 'Update laden',
  'desktop.update.restart': 'Neu starten',
  'desktop.update.retry': 'Erneut versuchen',
  'desktop.update.check': 'Nach Updates suchen',
  'desktop.update.error.network':
    'Quorvanel konnte den Update-Server nicht erreichen. Prüfen Sie Ihre Verbindung und versuchen Sie es erneut.',
  'desktop.update.error.invalid_release':
    'Die Update-Daten konnten nicht überprüft werden. Quorvanel hat nichts geladen oder installiert.',
  'desktop.update.error.download':
    'Der Download wurde nicht abgeschlossen. Versuchen Sie es erneut, sobald Ihre Verbindung stabil ist.',
  'desktop.update.error.unknown': 'Quorvanel konnte die Suche nach Updates nicht abschließen. Versuchen Sie es erneut.',
  'desktop.recovery.restarting': 'Quorvanel wird neu gestartet…',
  'desktop.recovery.verification_title': 'Quorvanel konnte deine Anmeldung nicht überprüfen',
  'desktop.recovery.verification_body':
    'Deine lokalen Profile bleiben gesperrt, bis der Server die aktuelle Sitzung bestätigt. Prüfe deine Verbindung und versuche es erneut. Es wurde nichts geändert oder hochgeladen.',
  'desktop.recovery.session_title': 'Deine gespeicherte Anmeldung muss erneuert werden',
  'desktop.recovery.session_body':
    'Die gespeicherte Sitzung ist abgelaufen oder ungültig. Versuche, sie zu erneuern, oder melde dich ab und wieder an. Lokale Profile bleiben unverändert.',
  'desktop.recovery.configuration_title': 'Die Desktop-Verbindung ist nicht eingerichtet',
  'desktop.recovery.configuration_body':
    'Quorvanel kann mit den aktuellen Servereinstellungen kein Konto überprüfen. Prüfe die Konfiguration der Desktop-Umgebung und starte die App neu.',
  'desktop.recovery.secure_storage_title': 'Sicherer Anmeldespeicher ist nicht verfügbar',
  'desktop.recovery.secure_storage_body':
    'Ohne Verschlüsselung durch das Betriebssystem speichert und verwendet Quorvanel keine Anmeldedaten. Aktiviere den Schlüsseldienst des Systems und versuche es erneut.',
  'desktop.recovery.profile_title': 'Dieses lokale Profil konnte nicht geöffnet werden',
  'desktop.recovery.profile_body':
    'Quorvanel hat das Profil geschlossen gehalten, um seine Daten zu schützen. Starte die App neu und versuche es erneut; es wurde kein lokales Profil gelöscht.',
  'desktop.recovery.profile_too_new_body':
    'Dieses Profil wurde schon mit einer neueren Quorvanel-Version verwendet. Aktualisiere die App und starte sie dann erneut. Im Profil wurde nichts geändert.',
  'desktop.recovery.profile_disk_full_body':
    'Auf dem Datenträger ist kein Platz mehr. Gib Speicherplatz frei und versuche es erneut. Im Profil wurde nichts geändert.',
  'desktop.recovery.profile_read_only_body':
    'Quorvanel darf nicht in den Ordner dieses Profils schreiben. Erlaube es und versuche es erneut. Im Profil wurde nichts geändert.',
  'desktop.recovery.profile_damaged_body':
    'Die Datei dieses Profils ist beschädigt. Quorvanel kann sie beiseitelegen, alles behalten, was sich darin noch lesen lässt, und das Fehlende aus der Cloud laden.',
  'desktop.recovery.profile_set_aside': 'Beiseitelegen und neu starten',
  'desktop.recovery.restart_loop_title': 'Quorvanel hat eine Neustartschleife beendet',
  'desktop.recovery.restart_loop_body':
    'Anmeldung und Profil waren auch nach einem automatischen Neustart nicht verfügbar, deshalb ist Quorvanel geöffnet geblieben. Deine lokalen Daten bleiben gesperrt und unverändert. Prüfe deine Verbindung, versuche es noch einmal oder melde dich ab.',
  'desktop.recovery.retry': 'Neu starten und erneut versuchen',
  'desktop.account_conflict.title': 'Entscheide, was mit einem älteren lokalen Profil geschieht',
  'desktop.account_conflict.body':
    'Quorvanel hat das vorhandene lokale Profil gesperrt gelassen, weil es dem aktuellen Konto nicht sicher zugeordnet werden konnte. Du kannst es wiederherstellen, wenn klar ist, wem es gehört, oder es aufbewahren und für dieses Konto ein eigenes Profil erstellen.',
  'desktop.account_conflict.sign_out': 'Abmelden',
  'desktop.account_conflict.signing_out': 'Abmeldung…',
  'desktop.legacy_claim.title': 'Dieses vorhandene lokale Profil verwenden?',
  'desktop.legacy_claim.checking_title': 'Lokales Profil wird geprüft',
  'desktop.legacy_claim.checking_body':
    'Quorvanel überprüft zuerst dein angemeldetes Konto und bietet dann Möglichkeiten zur Wiederherstellung an.',
  'desktop.legacy_claim.verification_failed_title': 'Dein Konto konnte nicht überprüft werden',
  'desktop.legacy_claim.verification_failed_body':
    'Solange der Server die aktuelle Anmeldung nicht bestätigen kann, bleibt die Wiederherstellung gesperrt. Prüfe deine Verbindung und versuche es erneut. Es wurden keine lokalen Daten geändert oder hochgeladen.',
  'desktop.legacy_claim.verified_body':
    'Dieses Profil stammt aus einer älteren Quorvanel-Version ohne Kontobindung. Die darin gespeicherte Identität gehört zu deinem überprüften Konto. Es wird nichts gelöscht, aber wenn du fortfährst, wird das lokale Profil dauerhaft an dein angemeldetes Konto gebunden.',
  'desktop.legacy_claim.unverified_body':
    'Dieses Profil stammt aus einer älteren Quorvanel-Version und enthält keine Kontoidentität, die Quorvanel überprüfen könnte. Fahre nur fort, wenn du sicher bist, dass die Unterhaltungen auf diesem Computer zu deinem angemeldeten Konto gehören.',
  'desktop.legacy_claim.authority_unverified_body':
    'Dieses ältere Profil ist an dein überprüftes Konto gebunden, aber es fehlt die Angabe, in welcher Quorvanel-Umgebung es erstellt wurde. Bestätige die aktuelle Umgebung, bevor du es verwendest, oder bewahre es auf und erstelle ein eigenes Profil. Es wurden keine lokalen Daten geändert.',
  'desktop.legacy_claim.authority_confirm_body':
    'Dieses Profil für {account} an die aktuelle Quorvanel-Umgebung binden? Dieser dauerhafte Schutz verhindert, dass dieselbe Konto-ID das Profil auf localhost, im Staging oder in einer anderen Produktionsumgebung verwendet. Es werden keine Daten gelöscht.',
  'desktop.legacy_claim.authority_conflict_body':
    'Dieses lokale Profil ist bereits an eine andere Quorvanel-Umgebung gebunden. Die aktuelle Umgebung wird es nicht öffnen, ändern oder überschreiben.',
  'desktop.legacy_claim.invalid_binding_body':
    'Der Eintrag, wem das lokale Profil gehört, ist beschädigt oder unlesbar. Quorvanel wird ihn nicht überschreiben und das Profil nicht freigeben. Es wurden keine lokalen Daten geändert.',
  'desktop.legacy_claim.identity_conflict_body':
    'Die von einer älteren Quorvanel-Version gespeicherte Identität gehört zu einem anderen Konto. Das derzeit angemeldete Konto kann dieses Profil nicht übernehmen.',
  'desktop.legacy_claim.pristine_body':
    'Dieses ältere lokale Profil enthält keine Nutzerdaten. Quorvanel kann den leeren Cache gefahrlos an dein überprüftes Konto binden, sobald du es bestätigst.',
  'desktop.legacy_claim.retry_body':
    'Der Zustand des Profils hat sich während des Starts von Quorvanel geändert. Starte die Sicherheitsprüfung neu, um fortzufahren.',
  'desktop.legacy_claim.claim_failed':
    'Das Profil wurde nicht übernommen, weil sich seine Zuordnung oder die Anmeldung geändert hat. Sieh dir das neue Ergebnis an und versuche es erneut.',
  'desktop.legacy_claim.claiming': 'Profil wird gesichert…',
  'desktop.legacy_claim.use_profile': 'Dieses lokale Profil verwenden',
  'desktop.legacy_claim.review': 'Zuordnung prüfen',
  'desktop.legacy_claim.retry_verification': 'Erneut überprüfen',
  'desktop.legacy_claim.retry_startup': 'Erneut prüfen',
  'desktop.legacy_claim.confirm_title': 'Bestätige, dass dieses Profil dir gehört',
  'desktop.legacy_claim.confirm_body':
    'Quorvanel konnte nicht feststellen, wer diese lokalen Unterhaltungen erstellt hat. Binde sie nur dann an {account}, wenn du sicher bist, dass sie zu diesem Konto gehören. Diese Bindung ist dauerhaft und löscht keine Daten.',
  'desktop.legacy_claim.current_account': 'das aktuell angemeldete Konto',
  'desktop.legacy_claim.cancel': 'Abbrechen',
  'desktop.legacy_claim.confirm': 'Ja, dieses Profil binden',
  'desktop.legacy_claim.create_new_profile': 'Eigenes Profil erstellen',
  'desktop.legacy_claim.new_profile_title': 'Eigenes Profil für dieses Konto erstellen?',
  'desktop.legacy_claim.new_profile_body':
    'Das ältere lokale Profil bleibt genau dort, wo es ist, und weiterhin gesperrt. Quorvanel erstellt für das aktuelle Konto einen eigenen lokalen Cache und synchronisiert dort dessen Cloud-Daten. Im älteren Profil wird nichts gelöscht oder überschrieben.',
  'desktop.legacy_claim.creating_new_profile': 'Profil wird erstellt…',
  'desktop.legacy_claim.confirm_new_profile': 'Eigenes Profil erstellen',
  'desktop.legacy_claim.new_profile_failed':
    'Quorvanel konnte das eigene Profil nicht erstellen, weil sich die Anmeldung oder der Zustand des Profils geändert hat. Überprüfe das Konto und versuche es erneut.',
  'desktop.legacy_claim.unreadable_title': 'Das ältere lokale Profil lässt sich nicht öffnen',
  'desktop.legacy_claim.unreadable_body':
    'Quorvanel hat das unlesbare Profil nicht angetastet. Du kannst es aufbewahren und für das aktuelle Konto ein eigenes Profil erstellen; im älteren Profil wird keine Datei geändert oder gelöscht.',
};
