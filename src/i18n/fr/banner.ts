/**
 * French maintenance notice; its time window is part of the text, so another window needs new
 * wording.
 */
export const banner = {
  'banner.maintenance':
    'Maintenance prévue : 20 mars, de 2 h à 4 h UTC. Les modèles cloud peuvent être brièvement indisponibles.',
};
