/**
 * Korean texts for the desktop app's start, updates, recovery after a failed start, and old local
 * profiles that must be matched to an account. Many bodies promise that nothing was changed,
 * deleted or uploaded, so a change in the behaviour behind them must be checked against the
 * wording. Linking an old profile to an account is described as permanent, while creating a
 * separate profile leaves the old one locked in place. The legacy_claim bodies keep apart a
 * matching account, no stored account details, another account, another deployment and a damaged
 * ownership record, because the user's choices differ. {version}, {percent} and {account} mark
 * inserted values.
 */
export const desktop = {
  'desktop.boot.loading': 'Quorvanel를 시작하는 중…',
  'desktop.boot.keyring':
    '시스템에서 키링 암호를 물을 수 있습니다. Quorvanel는 키링을 사용해 로그인 정보를 암호화하여 저장합니다.',
  'desktop.boot.failed_title': 'Quorvanel를 시작하지 못했습니다',
  'desktop.boot.failed_body': '앱을 닫았다가 다시 여세요. 로컬 대화는 변경되지 않았습니다.',
  'desktop.update.title': 'Quorvanel 업데이트',
  'desktop.update.description': '서명된 Quorvanel의 새 버전을 확인합니다.',
  'desktop.update.available_short': '업데이트 있음',
  'desktop.update.restart_ready': '다시 시작하여 업데이트',
  'desktop.update.downloading_percent': '다운로드 중… {percent}%',
  'desktop.update.checking': '업데이트 확인 중…',
  'desktop.update.available': 'Quorvanel {version}을 사용할 수 있습니다.',
  'desktop.update.downloading': '서명된 업데이트를 다운로드하는 중입니다. Quorvanel를 계속 사용할 수 있습니다.',
  'desktop.update.ready': 'Quorvanel {version} 설치 준비가 완료되었습니다.',
  'desktop.update.up_to_date': 'Quorvanel {version}이 최신 버전입니다.',
  'desktop.update.unsupported': '업데이트는 설치된 macOS 버전에서 사용할 수 있습니다.',
  'desktop.update.release_notes': '릴리스 노트',
  'desktop.update.release_notes_empty': '이 릴리스에는 개선 사항과 수정 사항이 포함되어 있습니다.',
  'desktop.update.later': '나중에',
  'desktop.update.download': '업데이트 다운로드',
  'desktop.update.restart': '다시 시작',
  'desktop.update.retry': '다시 시도',
  'desktop.update.check': '업데이트 확인',
  'desktop.update.error.network': '업데이트 서버에 연결하지 못했습니다. 연결을 확인하고 다시 시도하세요.',
  'desktop.update.error.invalid_release':
    '업데이트 메타데이터를 검증하지 못했습니다. 업데이트를 다운로드하거나 설치하지 않았습니다.',
  'desktop.update.error.download': '업데이트 다운로드를 완료하지 못했습니다. 연결이 안정적일 때 다시 시도하세요.',
  'desktop.update.error.unknown': '업데이트를 확인하지 못했습니다. 다시 시도하세요.',
  'desktop.recovery.restarting': 'Quorvanel를 다시 시작하는 중…',
  'desktop.recovery.verification_title': '로그인을 확인하지 못했습니다',
  'desktop.recovery.verification_body':
    '서버가 현재 세션을 확인할 때까지 로컬 프로필은 잠긴 상태로 유지됩니다. 연결을 확인하고 다시 시도하세요. 변경되거나 업로드된 내용은 없습니다.',
  'desktop.recovery.session_title': '저장된 로그인을 갱신해야 합니다',
  'desktop.recovery.session_body':
    '저장된 세션이 만료되었거나 더 이상 유효하지 않습니다. 다시 시도하여 갱신하거나, 로그아웃한 후 다시 로그인하세요. 로컬 프로필은 변경되지 않습니다.',
  'desktop.recovery.configuration_title': 'Desktop 연결이 설정되지 않았습니다',
  'desktop.recovery.configuration_body':
    '현재 서버 설정으로는 계정을 확인할 수 없습니다. Desktop 환경 설정을 확인한 후 앱을 다시 시작하세요.',
  'desktop.recovery.secure_storage_title': '안전한 로그인 저장소를 사용할 수 없습니다',
  'desktop.recovery.secure_storage_body':
    '운영체제 암호화가 없으면 Quorvanel는 계정 자격 증명을 저장하거나 사용하지 않습니다. 시스템 자격 증명 서비스를 켠 후 다시 시도하세요.',
  'desktop.recovery.profile_title': '이 로컬 프로필을 열지 못했습니다',
  'desktop.recovery.profile_body':
    '데이터를 보호하기 위해 프로필을 열지 않았습니다. 앱을 다시 시작하고 다시 시도하세요. 기존 로컬 프로필은 삭제되지 않았습니다.',
  'desktop.recovery.profile_too_new_body':
    '더 새로운 버전의 Quorvanel에서 사용한 프로필입니다. 앱을 업데이트한 후 다시 시작하세요. 프로필의 내용은 변경되지 않았습니다.',
  'desktop.recovery.profile_disk_full_body':
    '디스크에 남은 공간이 없습니다. 공간을 확보한 후 다시 시도하세요. 프로필의 내용은 변경되지 않았습니다.',
  'desktop.recovery.profile_read_only_body':
    'Quorvanel에 이 프로필의 폴더에 쓸 권한이 없습니다. 권한을 허용한 후 다시 시도하세요. 프로필의 내용은 변경되지 않았습니다.',
  'desktop.recovery.profile_damaged_body':
    '이 프로필의 파일이 손상되었습니다. 파일을 따로 보관하고, 아직 읽을 수 있는 내용은 모두 유지하며, 빠진 내용은 클라우드에서 가져올 수 있습니다.',
  'desktop.recovery.profile_set_aside': '따로 보관하고 다시 시작',
  'desktop.recovery.restart_loop_title': '반복되는 재시작을 중단했습니다',
  'desktop.recovery.restart_loop_body':
    '자동으로 다시 시작한 후에도 로그인과 프로필을 사용할 수 없어, 다시 시작하지 않고 앱을 열어 두었습니다. 로컬 데이터는 잠긴 상태이며 변경되지 않았습니다. 연결을 확인하고 한 번 더 시도하거나 로그아웃하세요.',
  'desktop.recovery.retry': '다시 시작하고 재시도',
  'desktop.account_conflict.title': '이전 로컬 프로필을 어떻게 할지 선택해야 합니다',
  'desktop.account_conflict.body':
    '기존 로컬 프로필을 현재 계정에 안전하게 지정할 수 없어 잠긴 상태로 두었습니다. 소유자가 분명해지면 복구하거나, 그대로 보존하고 이 계정용 프로필을 따로 만들 수 있습니다.',
  'desktop.account_conflict.sign_out': '로그아웃',
  'desktop.account_conflict.signing_out': '로그아웃하는 중…',
  'desktop.legacy_claim.title': '기존 로컬 프로필을 사용할까요?',
  'desktop.legacy_claim.checking_title': '이 로컬 프로필을 확인하는 중',
  'desktop.legacy_claim.checking_body': '복구 옵션을 제공하기 전에 로그인한 계정을 안전하게 확인하고 있습니다.',
  'desktop.legacy_claim.verification_failed_title': '계정을 확인하지 못했습니다',
  'desktop.legacy_claim.verification_failed_body':
    '서버가 현재 로그인을 확인할 수 없으면 복구는 잠긴 상태로 유지됩니다. 연결을 확인하고 다시 시도하세요. 변경되거나 업로드된 로컬 데이터는 없습니다.',
  'desktop.legacy_claim.verified_body':
    '이 프로필은 이전 버전의 Quorvanel에서 계정 연결 없이 만들어졌습니다. 저장된 계정 정보가 확인된 계정과 일치합니다. 삭제되는 내용은 없지만, 계속하면 이 로컬 프로필이 로그인한 계정에 영구적으로 연결됩니다.',
  'desktop.legacy_claim.unverified_body':
    '이 프로필은 이전 버전의 Quorvanel에서 만들어졌지만, 확인할 수 있는 계정 정보가 저장되어 있지 않습니다. 이 컴퓨터의 대화가 로그인한 계정의 것이 확실한 경우에만 계속하세요.',
  'desktop.legacy_claim.authority_unverified_body':
    '이 이전 프로필은 확인된 계정에 연결되어 있지만, 어느 Quorvanel 배포 환경에서 만들어졌는지 기록되어 있지 않습니다. 현재 배포 환경을 확인한 후 사용하거나, 그대로 보존하고 별도의 프로필을 만드세요. 변경된 로컬 데이터는 없습니다.',
  'desktop.legacy_claim.authority_confirm_body':
    '이 프로필을 {account}의 현재 Quorvanel 배포 환경에 연결할까요? 이 영구적인 보호 장치는 같은 계정 ID가 localhost, 스테이징 또는 다른 운영 환경에서 프로필을 재사용하지 못하게 합니다. 데이터는 삭제되지 않습니다.',
  'desktop.legacy_claim.authority_conflict_body':
    '이 로컬 프로필은 이미 다른 Quorvanel 배포 환경에 연결되어 있습니다. 현재 배포 환경에서는 프로필을 열거나 변경하거나 덮어쓰지 않습니다.',
  'desktop.legacy_claim.invalid_binding_body':
    '로컬 프로필의 소유 기록이 손상되었거나 읽을 수 없습니다. 프로필을 덮어쓰거나 노출하지 않습니다. 변경된 로컬 데이터는 없습니다.',
  'desktop.legacy_claim.identity_conflict_body':
    '이전 버전의 Quorvanel에서 저장한 계정 정보가 다른 계정의 것입니다. 현재 로그인한 계정으로는 이 프로필을 가져올 수 없습니다.',
  'desktop.legacy_claim.pristine_body':
    '이 이전 로컬 프로필에는 사용자 데이터가 없습니다. 확인하면 빈 캐시를 확인된 계정에 안전하게 연결할 수 있습니다.',
  'desktop.legacy_claim.retry_body':
    'Quorvanel를 시작하는 동안 프로필 상태가 변경되었습니다. 계속하려면 보안 확인을 다시 시작하세요.',
  'desktop.legacy_claim.claim_failed':
    '소유자 또는 로그인 상태가 변경되어 프로필을 가져오지 않았습니다. 업데이트된 결과를 검토하고 다시 시도하세요.',
  'desktop.legacy_claim.claiming': '프로필을 보호하는 중…',
  'desktop.legacy_claim.use_profile': '이 로컬 프로필 사용',
  'desktop.legacy_claim.review': '소유자 검토',
  'desktop.legacy_claim.retry_verification': '다시 검증',
  'desktop.legacy_claim.retry_startup': '다시 확인',
  'desktop.legacy_claim.confirm_title': '이 프로필의 소유자 확인',
  'desktop.legacy_claim.confirm_body':
    '이 로컬 대화를 누가 만들었는지 증명할 수 없습니다. {account}의 대화가 확실한 경우에만 연결하세요. 이 연결은 영구적이며 데이터를 삭제하지 않습니다.',
  'desktop.legacy_claim.current_account': '현재 로그인한 계정',
  'desktop.legacy_claim.cancel': '취소',
  'desktop.legacy_claim.confirm': '예, 이 프로필 연결',
  'desktop.legacy_claim.create_new_profile': '별도의 프로필 만들기',
  'desktop.legacy_claim.new_profile_title': '이 계정용 프로필을 따로 만들까요?',
  'desktop.legacy_claim.new_profile_body':
    '이전 로컬 프로필은 제자리에 잠긴 상태로 남습니다. 현재 계정용 로컬 캐시를 따로 만들고 클라우드 데이터를 그곳에 동기화합니다. 이전 프로필의 내용은 삭제되거나 덮어쓰이지 않습니다.',
  'desktop.legacy_claim.creating_new_profile': '프로필을 만드는 중…',
  'desktop.legacy_claim.confirm_new_profile': '별도 프로필 만들기',
  'desktop.legacy_claim.new_profile_failed':
    '로그인 또는 프로필 상태가 변경되어 별도의 프로필을 만들지 못했습니다. 계정을 확인하고 다시 시도하세요.',
  'desktop.legacy_claim.unreadable_title': '이전 로컬 프로필을 열 수 없습니다',
  'desktop.legacy_claim.unreadable_body':
    '읽을 수 없는 프로필은 그대로 두었습니다. 프로필을 보존하고 현재 계정용 프로필을 따로 만들 수 있습니다. 이전 프로필의 파일은 변경되거나 삭제되지 않습니다.',
};
