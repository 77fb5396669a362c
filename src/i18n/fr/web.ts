/**
 * French texts for the web version's temporary chat and its side rail of reading and export tools.
 * The temporary chat notice makes a two-sided promise: no new memories are drawn from it, yet
 * existing ones are still used. The export_too_long text covers image and PDF only and points to
 * Markdown instead.
 */
export const web = {
  'web.incognito.title': 'Discussion temporaire',
  'web.incognito.description':
    'Cette discussion n’apparaîtra pas dans votre historique et Zibbo n’en tirera pas de nouveaux souvenirs. Vos souvenirs existants restent utilisés.',
  'web.rail.aria': 'Outils de conversation',
  'web.rail.reading': 'Préférences de lecture',
  'web.rail.text_size': 'Taille du texte',
  'web.rail.width': 'Largeur de colonne',
  'web.rail.width_narrow': 'Étroite',
  'web.rail.width_standard': 'Standard',
  'web.rail.width_wide': 'Large',
  'web.rail.to_top': 'Retour au début',
  'web.rail.to_bottom': 'Aller au dernier message',
  'web.rail.export_md': 'Exporter en Markdown',
  'web.rail.export': 'Exporter',
  'web.rail.export_pdf': 'Exporter en PDF',
  'web.rail.export_png': 'Exporter en image',
  'web.rail.exporting': 'Préparation de l’export…',
  'web.rail.export_failed': 'Échec de l’export',
  'web.rail.export_too_long':
    'Cette conversation est trop longue pour un export en image ou en PDF — utilisez plutôt Markdown',
  'web.rail.connect': 'Connexions et sources',
};
