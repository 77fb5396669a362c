/**
 * French texts for the desktop app's startup, updates, recovery and old local profiles. The
 * `recovery` texts explain why a session or profile can't be used, and the `legacy_claim` texts
 * lead from checking the account to linking an old profile for good or creating a separate one.
 * Many promise that nothing was changed, uploaded or deleted, so they must be revised whenever
 * that behavior changes. `current_account` is worded to fit where `{account}` stands: "Liez-les à
 * votre compte actuel". Typographic apostrophes keep the single-quoted strings free of escapes.
 */
export const desktop = {
  'desktop.boot.loading': 'Chargement de Quorvanel…',
  'desktop.boot.keyring':
    'Votre système va peut-être demander le mot de passe d’un trousseau de clés. Quorvanel s’en sert pour chiffrer les données de votre session.',
  'desktop.boot.failed_title': 'Quorvanel n’a pas pu finir de démarrer',
  'desktop.boot.failed_body': 'Fermez puis rouvrez l’application. Vos conversations locales n’ont pas été modifiées.',
  'desktop.update.title': 'Mise à jour de Quorvanel',
  'desktop.update.description': 'Rechercher une version signée plus récente de Quorvanel.',
  'desktop.update.available_short': 'Mise à jour disponible',
  'desktop.update.restart_ready': 'Redémarrer pour mettre à jour',
  'desktop.update.downloading_percent': 'Téléchargement… {percent}%',
  'desktop.update.checking': 'Recherche de mises à jour…',
  'desktop.update.available': 'Quorvanel {version} est disponible.',
  'desktop.update.downloading': 'Téléchargement de la mise à jour signée. Vous pouvez continuer à utiliser Quorvanel.',
  'desktop.update.ready': 'Quorvanel {version} est prêt à être installé.',
  'desktop.update.up_to_date': 'Quorvanel {version} est à jour.',
  'desktop.update.unsupported': 'Les mises à jour fonctionnent uniquement dans la version installée pour macOS.',
  'desktop.update.release_notes': 'Notes de version',
  'desktop.update.release_notes_empty': 'Cette version contient des améliorations et des corrections.',
  'desktop.update.later': 'Plus tard',
  'desktop.update.download': 'Télécharger',
  'desktop.update.restart': 'Redémarrer',
  'desktop.update.retry': 'Réessayer',
  'desktop.update.check': 'Rechercher des mises à jour',
  'desktop.update.error.network':
    'Quorvanel n’a pas pu joindre le serveur de mise à jour. Vérifiez votre connexion et réessayez.',
  'desktop.update.error.invalid_release':
    'Les données de la mise à jour n’ont pas pu être vérifiées. Quorvanel ne l’a ni téléchargée ni installée.',
  'desktop.update.error.download':
    'Le téléchargement de la mise à jour n’est pas terminé. Réessayez quand votre connexion sera stable.',
  'desktop.update.error.unknown': 'Quorvanel n’a pas pu terminer la recherche de mises à jour. Réessayez.',
  'desktop.recovery.restarting': 'Redémarrage de Quorvanel…',
  'desktop.recovery.verification_title': 'Quorvanel n’a pas pu vérifier votre connexion',
  'desktop.recovery.verification_body':
    'Vos profils locaux restent verrouillés jusqu’à ce que le serveur puisse vérifier la session en cours. Vérifiez votre connexion et réessayez. Rien n’a été modifié ni téléversé.',
  'desktop.recovery.session_title': 'Votre connexion enregistrée doit être renouvelée',
  'desktop.recovery.session_body':
    'La session enregistrée a expiré ou n’est plus valide. Réessayez pour la renouveler, ou déconnectez-vous puis reconnectez-vous. Les profils locaux restent inchangés.',
  'desktop.recovery.configuration_title': 'La connexion de Desktop n’est pas configurée',
  'desktop.recovery.configuration_body':
    'Quorvanel ne peut pas vérifier de compte avec les paramètres de serveur actuels. Vérifiez la configuration de l’environnement Desktop, puis redémarrez l’application.',
  'desktop.recovery.secure_storage_title': 'Le stockage sécurisé de la connexion est indisponible',
  'desktop.recovery.secure_storage_body':
    'Sans chiffrement par le système d’exploitation, Quorvanel ne conserve et n’utilise aucun identifiant de compte. Activez le service d’identifiants du système, puis réessayez.',
  'desktop.recovery.profile_title': 'Ce profil local n’a pas pu être ouvert',
  'desktop.recovery.profile_body':
    'Quorvanel a laissé le profil fermé pour protéger ses données. Redémarrez l’application et réessayez ; aucun profil local n’a été supprimé.',
  'desktop.recovery.profile_too_new_body':
    'Une version plus récente de Quorvanel a utilisé ce profil. Mettez l’application à jour, puis relancez-la. Rien n’a été modifié dans le profil.',
  'desktop.recovery.profile_disk_full_body':
    'Il n’y a plus d’espace sur le disque. Libérez de l’espace, puis réessayez. Rien n’a été modifié dans le profil.',
  'desktop.recovery.profile_read_only_body':
    'Quorvanel n’a pas le droit d’écrire dans le dossier de ce profil. Autorisez-le, puis réessayez. Rien n’a été modifié dans le profil.',
  'desktop.recovery.profile_damaged_body':
    'Le fichier de ce profil est endommagé. Quorvanel peut le mettre de côté, garder tout ce qui est encore lisible et récupérer le reste depuis le cloud.',
  'desktop.recovery.profile_set_aside': 'Mettre de côté et redémarrer',
  'desktop.recovery.restart_loop_title': 'Quorvanel a interrompu une boucle de redémarrages',
  'desktop.recovery.restart_loop_body':
    'La connexion et le profil étaient toujours indisponibles après un redémarrage automatique ; Quorvanel est donc resté ouvert. Vos données locales restent verrouillées et inchangées. Vérifiez votre connexion, réessayez une fois ou déconnectez-vous.',
  'desktop.recovery.retry': 'Redémarrer et réessayer',
  'desktop.account_conflict.title': 'Un ancien profil local attend votre choix',
  'desktop.account_conflict.body':
    'Quorvanel a laissé le profil local existant verrouillé, car il n’a pas pu l’attribuer avec certitude au compte actuel. Vous pouvez le récupérer si vous savez à qui il appartient, ou le conserver et créer un profil distinct pour ce compte.',
  'desktop.account_conflict.sign_out': 'Se déconnecter',
  'desktop.account_conflict.signing_out': 'Déconnexion…',
  'desktop.legacy_claim.title': 'Utiliser ce profil local existant ?',
  'desktop.legacy_claim.checking_title': 'Vérification du profil local',
  'desktop.legacy_claim.checking_body': 'Quorvanel vérifie votre compte connecté avant de proposer une récupération.',
  'desktop.legacy_claim.verification_failed_title': 'La vérification de votre compte a échoué',
  'desktop.legacy_claim.verification_failed_body':
    'La récupération reste verrouillée tant que le serveur ne peut pas vérifier la connexion actuelle. Vérifiez votre connexion et réessayez. Aucune donnée locale n’a été modifiée ni téléversée.',
  'desktop.legacy_claim.verified_body':
    'Ce profil a été créé par une ancienne version de Quorvanel, sans lien avec un compte. L’identité qu’il contient correspond à votre compte vérifié. Rien ne sera supprimé, mais si vous continuez, ce profil local sera lié définitivement à votre compte connecté.',
  'desktop.legacy_claim.unverified_body':
    'Ce profil a été créé par une ancienne version de Quorvanel et ne contient aucune identité de compte que Quorvanel puisse vérifier. Continuez seulement si vous êtes certain que les conversations de cet ordinateur appartiennent à votre compte connecté.',
  'desktop.legacy_claim.authority_unverified_body':
    'Cet ancien profil est lié à votre compte vérifié, mais n’indique pas quel environnement Quorvanel l’a créé. Confirmez l’environnement actuel avant de l’utiliser, ou conservez-le et créez un profil distinct. Aucune donnée locale n’a été modifiée.',
  'desktop.legacy_claim.authority_confirm_body':
    'Lier ce profil à l’environnement Quorvanel actuel pour {account} ? Cette protection définitive empêche le même ID de compte d’utiliser le profil sur localhost, en préproduction ou dans un autre environnement de production. Elle ne supprime aucune donnée.',
  'desktop.legacy_claim.authority_conflict_body':
    'Ce profil local est déjà lié à un autre environnement Quorvanel. L’environnement actuel ne l’ouvrira pas, ne le modifiera pas et ne le remplacera pas.',
  'desktop.legacy_claim.invalid_binding_body':
    'L’information sur le propriétaire du profil local est endommagée ou illisible. Quorvanel ne la remplacera pas et n’ouvrira pas le profil. Aucune donnée locale n’a été modifiée.',
  'desktop.legacy_claim.identity_conflict_body':
    'L’identité enregistrée par une ancienne version de Quorvanel correspond à un autre compte. Le compte actuellement connecté ne peut pas récupérer ce profil.',
  'desktop.legacy_claim.pristine_body':
    'Cet ancien profil local ne contient aucune donnée d’utilisateur. Après votre confirmation, Quorvanel peut lier sans risque ce cache vide à votre compte vérifié.',
  'desktop.legacy_claim.retry_body':
    'L’état du profil a changé pendant le démarrage de Quorvanel. Relancez la vérification pour continuer.',
  'desktop.legacy_claim.claim_failed':
    'Le profil n’a pas été récupéré, car son propriétaire ou l’état de la connexion a changé. Examinez le nouveau résultat et réessayez.',
  'desktop.legacy_claim.claiming': 'Sécurisation du profil…',
  'desktop.legacy_claim.use_profile': 'Utiliser ce profil local',
  'desktop.legacy_claim.review': 'Vérifier le propriétaire',
  'desktop.legacy_claim.retry_verification': 'Vérifier à nouveau',
  'desktop.legacy_claim.retry_startup': 'Relancer la vérification',
  'desktop.legacy_claim.confirm_title': 'Confirmez que ce profil vous appartient',
  'desktop.legacy_claim.confirm_body':
    'Quorvanel n’a pas pu établir qui a créé ces conversations locales. Liez-les à {account} seulement si vous êtes certain qu’elles appartiennent à ce compte. Ce lien est définitif et ne supprime aucune donnée.',
  'desktop.legacy_claim.current_account': 'votre compte actuel',
  'desktop.legacy_claim.cancel': 'Annuler',
  'desktop.legacy_claim.confirm': 'Oui, lier ce profil',
  'desktop.legacy_claim.create_new_profile': 'Créer un profil distinct',
  'desktop.legacy_claim.new_profile_title': 'Créer un profil distinct pour ce compte ?',
  'desktop.legacy_claim.new_profile_body':
    'L’ancien profil local restera exactement où il est, toujours verrouillé. Quorvanel créera un cache local distinct pour le compte actuel et y synchronisera ses données du cloud. Rien ne sera supprimé ni remplacé dans l’ancien profil.',
  'desktop.legacy_claim.creating_new_profile': 'Création du profil…',
  'desktop.legacy_claim.confirm_new_profile': 'Créer un profil distinct',
  'desktop.legacy_claim.new_profile_failed':
    'Quorvanel n’a pas pu créer le profil distinct, car la connexion ou l’état du profil a changé. Vérifiez le compte et réessayez.',
  'desktop.legacy_claim.unreadable_title': 'L’ancien profil local ne peut pas être ouvert',
  'desktop.legacy_claim.unreadable_body':
    'Quorvanel n’a pas touché au profil illisible. Vous pouvez le conserver et créer un profil distinct pour le compte actuel ; aucun fichier de l’ancien profil ne sera modifié ni supprimé.',
};
