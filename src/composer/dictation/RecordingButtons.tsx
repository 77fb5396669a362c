import type { AppIconName } from '../../kit/icons/AppIcon';
import { TooltipIconButton } from '../../kit/tooltips/TooltipIconButton';

interface Choice {
  label: string;
  onClick: () => void;
}

interface RecordingButtonsProps {
  discard: Choice;
  transcribe: Choice & { icon: AppIconName };
}

/** The buttons that discard or transcribe a recording. */
export function RecordingButtons({ discard, transcribe }: RecordingButtonsProps) {
  const look = { iconSize: 15, tooltipPlacement: 'above' } as const;
  return (
    <>
      <TooltipIconButton {...look} icon="close" className="qv-icon-button qv-icon-button--round" {...discard} />
      <TooltipIconButton
        {...look}
        className="qv-icon-button qv-icon-button--round qv-recording-confirm"
        {...transcribe}
      />
    </>
  );
}
