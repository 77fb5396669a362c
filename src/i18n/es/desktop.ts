/**
 * Spanish texts for the same keys as the English desktop family, from starting and updating to
 * recovery and claiming an older profile. The placeholders `percent`, `version` and `account` keep
 * their English names, because the caller fills them by name whatever the language.
 * `current_account` brings its own article, 'la cuenta actual', so that it fits after 'para' and
 * 'a' in the texts with `{account}`; a masculine noun would need 'al' there. The assurances that
 * nothing was changed, uploaded or deleted mean the same as in English, so a change to one of them
 * there has to be carried over here.
 */
export const desktop = {
  'desktop.boot.loading': 'Cargando Quorvanel…',
  'desktop.boot.keyring':
    'Puede que el sistema pida ahora la contraseña de un depósito de claves. Quorvanel lo usa para cifrar los datos de tu sesión.',
  'desktop.boot.failed_title': 'Quorvanel no pudo terminar de iniciarse',
  'desktop.boot.failed_body': 'Cierra y vuelve a abrir la aplicación. Tus conversaciones locales no han cambiado.',
  'desktop.update.title': 'Actualización de Quorvanel',
  'desktop.update.description': 'Busca una versión firmada más reciente de Quorvanel.',
  'desktop.update.available_short': 'Actualización disponible',
  'desktop.update.restart_ready': 'Reiniciar para actualizar',
  'desktop.update.downloading_percent': 'Descargando… {percent}%',
  'desktop.update.checking': 'Buscando actualizaciones…',
  'desktop.update.available': 'Quorvanel {version} está disponible.',
  'desktop.update.downloading': 'Descargando la actualización firmada. Puedes seguir usando Quorvanel.',
  'desktop.update.ready': 'Quorvanel {version} está listo para instalarse.',
  'desktop.update.up_to_date': 'Quorvanel {version} está actualizado.',
  'desktop.update.unsupported': 'Las actualizaciones solo funcionan en la versión instalada para macOS.',
  'desktop.update.release_notes': 'Notas de la versión',
  'desktop.update.release_notes_empty': 'Esta versión contiene mejoras y correcciones.',
  'desktop.update.later': 'Más tarde',
  'desktop.update.download': 'Descargar actualización',
  'desktop.update.restart': 'Reiniciar',
  'desktop.update.retry': 'Reintentar',
  'desktop.update.check': 'Buscar actualizaciones',
  'desktop.update.error.network':
    'Quorvanel no pudo conectar con el servidor de actualizaciones. Comprueba la conexión e inténtalo de nuevo.',
  'desktop.update.error.invalid_release':
    'No se pudieron verificar los datos de la actualización. Quorvanel no la ha descargado ni instalado.',
  'desktop.update.error.download':
    'La descarga de la actualización no terminó. Inténtalo de nuevo cuando la conexión sea estable.',
  'desktop.update.error.unknown': 'Quorvanel no pudo completar la búsqueda de actualizaciones. Inténtalo de nuevo.',
  'desktop.recovery.restarting': 'Reiniciando Quorvanel…',
  'desktop.recovery.verification_title': 'Quorvanel no pudo verificar tu inicio de sesión',
  'desktop.recovery.verification_body':
    'Tus perfiles locales seguirán bloqueados hasta que el servidor pueda verificar la sesión actual. Comprueba la conexión e inténtalo de nuevo. No se ha cambiado ni subido nada.',
  'desktop.recovery.session_title': 'Hay que renovar tu inicio de sesión guardado',
  'desktop.recovery.session_body':
    'La sesión guardada ha caducado o ya no es válida. Inténtalo de nuevo para renovarla, o cierra sesión y vuelve a iniciarla. Los perfiles locales no han cambiado.',
  'desktop.recovery.configuration_title': 'La conexión de Desktop no está configurada',
  'desktop.recovery.configuration_body':
    'Quorvanel no puede verificar una cuenta con la configuración actual del servidor. Comprueba la configuración del entorno de Desktop y reinicia la aplicación.',
  'desktop.recovery.secure_storage_title': 'El almacenamiento seguro del inicio de sesión no está disponible',
  'desktop.recovery.secure_storage_body':
    'Quorvanel no guardará ni usará credenciales de la cuenta sin el cifrado del sistema operativo. Activa el servicio de credenciales del sistema e inténtalo de nuevo.',
  'desktop.recovery.profile_title': 'No se pudo abrir este perfil local',
  'desktop.recovery.profile_body':
    'Quorvanel ha mantenido cerrado el perfil para proteger sus datos. Reinicia la aplicación e inténtalo de nuevo; no se ha eliminado ningún perfil local.',
  'desktop.recovery.profile_too_new_body':
    'Una versión más reciente de Quorvanel ha usado este perfil. Actualiza la aplicación y vuelve a abrirla. No se ha cambiado nada en el perfil.',
  'desktop.recovery.profile_disk_full_body':
    'No queda espacio en el disco. Libera espacio e inténtalo de nuevo. No se ha cambiado nada en el perfil.',
  'desktop.recovery.profile_read_only_body':
    'Quorvanel no tiene permiso para escribir en la carpeta de este perfil. Concédelo e inténtalo de nuevo. No se ha cambiado nada en el perfil.',
  'desktop.recovery.profile_damaged_body':
    'El archivo de este perfil está dañado. Quorvanel puede apartarlo, conservar todo lo que aún se pueda leer y recuperar de la nube lo que falte.',
  'desktop.recovery.profile_set_aside': 'Apartar y reiniciar',
  'desktop.recovery.restart_loop_title': 'Quorvanel ha detenido un bucle de reinicios',
  'desktop.recovery.restart_loop_body':
    'El inicio de sesión y el perfil seguían sin estar disponibles tras un reinicio automático, así que Quorvanel ha permanecido abierto. Tus datos locales siguen bloqueados y sin cambios. Comprueba la conexión, inténtalo una vez más o cierra sesión.',
  'desktop.recovery.retry': 'Reiniciar e intentar de nuevo',
  'desktop.account_conflict.title': 'Elige qué hacer con el perfil local anterior',
  'desktop.account_conflict.body':
    'Quorvanel ha mantenido bloqueado el perfil local existente porque no pudo asignarlo con seguridad a la cuenta actual. Puedes recuperarlo cuando esté claro de quién es, o conservarlo y crear un perfil independiente para esta cuenta.',
  'desktop.account_conflict.sign_out': 'Cerrar sesión',
  'desktop.account_conflict.signing_out': 'Cerrando sesión…',
  'desktop.legacy_claim.title': '¿Usar este perfil local existente?',
  'desktop.legacy_claim.checking_title': 'Comprobando este perfil local',
  'desktop.legacy_claim.checking_body':
    'Quorvanel está verificando la cuenta con la que has iniciado sesión antes de ofrecer opciones de recuperación.',
  'desktop.legacy_claim.verification_failed_title': 'No se pudo verificar tu cuenta',
  'desktop.legacy_claim.verification_failed_body':
    'La recuperación sigue bloqueada mientras el servidor no pueda verificar el inicio de sesión actual. Comprueba la conexión e inténtalo de nuevo. No se han cambiado ni subido datos locales.',
  'desktop.legacy_claim.verified_body':
    'Este perfil lo creó una versión anterior de Quorvanel sin vincularlo a una cuenta. La identidad que guarda coincide con tu cuenta verificada. No se eliminará nada, pero si continúas, este perfil local quedará vinculado de forma permanente a la cuenta con la que has iniciado sesión.',
  'desktop.legacy_claim.unverified_body':
    'Este perfil lo creó una versión anterior de Quorvanel y no contiene ninguna identidad de cuenta que Quorvanel pueda verificar. Continúa solo si tienes la certeza de que las conversaciones de este ordenador pertenecen a la cuenta con la que has iniciado sesión.',
  'desktop.legacy_claim.authority_unverified_body':
    'Este perfil anterior está vinculado a tu cuenta verificada, pero no indica en qué entorno de Quorvanel se creó. Confirma el entorno actual antes de usarlo, o consérvalo y crea un perfil independiente. No se han cambiado datos locales.',
  'desktop.legacy_claim.authority_confirm_body':
    '¿Vincular este perfil al entorno actual de Quorvanel para {account}? Esta protección permanente impide que el mismo ID de cuenta use el perfil en localhost, en pruebas o en otro entorno de producción. No elimina ningún dato.',
  'desktop.legacy_claim.authority_conflict_body':
    'Este perfil local ya está vinculado a otro entorno de Quorvanel. El entorno actual no lo abrirá, cambiará ni sobrescribirá.',
  'desktop.legacy_claim.invalid_binding_body':
    'El registro de propiedad del perfil local está dañado o no se puede leer. Quorvanel no lo sobrescribirá ni abrirá el perfil. No se han cambiado datos locales.',
  'desktop.legacy_claim.identity_conflict_body':
    'La identidad que guardó una versión anterior de Quorvanel corresponde a otra cuenta. La cuenta con la que has iniciado sesión no puede reclamar este perfil.',
  'desktop.legacy_claim.pristine_body':
    'Este perfil local anterior no contiene datos de usuario. Quorvanel puede vincular sin riesgo la caché vacía a tu cuenta verificada cuando lo confirmes.',
  'desktop.legacy_claim.retry_body':
    'El estado del perfil cambió mientras se iniciaba Quorvanel. Repite la comprobación de seguridad para continuar.',
  'desktop.legacy_claim.claim_failed':
    'No se reclamó el perfil porque cambió su propiedad o el inicio de sesión. Revisa el nuevo resultado e inténtalo de nuevo.',
  'desktop.legacy_claim.claiming': 'Protegiendo el perfil…',
  'desktop.legacy_claim.use_profile': 'Usar este perfil local',
  'desktop.legacy_claim.review': 'Revisar la propiedad',
  'desktop.legacy_claim.retry_verification': 'Verificar de nuevo',
  'desktop.legacy_claim.retry_startup': 'Comprobar de nuevo',
  'desktop.legacy_claim.confirm_title': 'Confirma la propiedad del perfil',
  'desktop.legacy_claim.confirm_body':
    'Quorvanel no pudo demostrar quién creó estas conversaciones locales. Vincúlalas a {account} solo si estás seguro de que pertenecen a esa cuenta. Este vínculo es permanente y no elimina ningún dato.',
  'desktop.legacy_claim.current_account': 'la cuenta actual',
  'desktop.legacy_claim.cancel': 'Cancelar',
  'desktop.legacy_claim.confirm': 'Sí, vincular este perfil',
  'desktop.legacy_claim.create_new_profile': 'Crear un perfil independiente',
  'desktop.legacy_claim.new_profile_title': '¿Crear un perfil independiente para esta cuenta?',
  'desktop.legacy_claim.new_profile_body':
    'El perfil local anterior se quedará exactamente donde está y seguirá bloqueado. Quorvanel creará una caché local independiente para la cuenta actual y sincronizará allí sus datos de la nube. No se eliminará ni sobrescribirá nada del perfil anterior.',
  'desktop.legacy_claim.creating_new_profile': 'Creando perfil…',
  'desktop.legacy_claim.confirm_new_profile': 'Crear perfil independiente',
  'desktop.legacy_claim.new_profile_failed':
    'Quorvanel no pudo crear el perfil independiente porque cambió el inicio de sesión o el estado del perfil. Verifica la cuenta e inténtalo de nuevo.',
  'desktop.legacy_claim.unreadable_title': 'No se puede abrir el perfil local anterior',
  'desktop.legacy_claim.unreadable_body':
    'Quorvanel no ha tocado el perfil ilegible. Puedes conservarlo y crear un perfil independiente para la cuenta actual; no se cambiará ni eliminará ningún archivo del perfil anterior.',
};
