/**
 * The Spanish maintenance notice, which repeats the date and UTC hours of the English text and has
 * to change along with it.
 */
export const banner = {
  'banner.maintenance':
    'Mantenimiento previsto: 20 de marzo, de 2 a 4 h UTC. Es posible que los modelos en la nube no estén disponibles durante un rato.',
};
