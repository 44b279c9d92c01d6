/** Labels that a few controls show in place of what their markup says. */

import { locales, ZorvLanguageCatalog, ZorvReviewedLanguageKeys } from "./catalog.ts";

/** Each in the order of `locales`. What is English alone gets its translations from the catalog. */
export const rows: Record<string, string[]> = {
  vault_levels_amount: ["Target vault card level (cards 1–5)"],
  mayhem: ["Mayhem 1–20"],
  mayhem_amount: ["Target Mayhem rank"],
  level_amount: ["Target character level"],
  spec_amount: ["Target specialization level"],
  cash_amount: ["Cash added per join"],
  eridium_amount: ["Eridium added per join"],
  keys_amount: ["Keys added per card (1–5) per join"],
  start: [
    "Start AFK Lobby",
    "Iniciar la sala AFK",
    "Démarrer le salon AFK",
    "Iniciar o lobby AFK",
    "AFK-Lobby starten",
    "AFK-lobby starten",
  ],
  stop: [
    "Stop AFK Lobby",
    "Detener la sala AFK",
    "Arrêter le salon AFK",
    "Parar o lobby AFK",
    "AFK-Lobby beenden",
    "AFK-lobby stoppen",
  ],
  openShift: ["Open SHiFT", "Abrir SHiFT", "Ouvrir SHiFT", "Abrir o SHiFT", "SHiFT öffnen", "SHiFT openen"],
  closeShift: [
    "Close SHiFT",
    "Cerrar SHiFT",
    "Fermer SHiFT",
    "Fechar o SHiFT",
    "SHiFT schließen",
    "SHiFT sluiten",
  ],
  restore: [
    "Close SHiFT / restore controls",
    "Cerrar SHiFT / recuperar los controles",
    "Fermer SHiFT / rétablir les commandes",
    "Fechar o SHiFT / restaurar os controles",
    "SHiFT schließen / Steuerung wiederherstellen",
    "SHiFT sluiten / besturing herstellen",
  ],
  walkthroughs: ["Walkthroughs", "Guías", "Guides", "Tutoriais", "Anleitungen", "Rondleidingen"],
  afkWalkthrough: [
    "AFK Lobby walkthrough",
    "Guía de la sala AFK",
    "Guide du salon AFK",
    "Tutorial do lobby AFK",
    "Anleitung zur AFK-Lobby",
    "Rondleiding AFK-lobby",
  ],
  pull: [
    "Load PC settings",
    "Cargar los ajustes del PC",
    "Charger les réglages du PC",
    "Carregar as configurações do PC",
    "PC-Einstellungen laden",
    "Pc-instellingen laden",
  ],
  refresh: [
    "Refresh bookmarks",
    "Actualizar marcadores",
    "Actualiser les favoris",
    "Atualizar favoritos",
    "Lesezeichen aktualisieren",
    "Bladwijzers vernieuwen",
  ],
  addPool: [
    "Add selected to loot",
    "Añadir la selección al botín",
    "Ajouter la sélection au butin",
    "Adicionar a seleção ao saque",
    "Auswahl zur Beute hinzufügen",
    "Selectie aan loot toevoegen",
  ],
  addFixed: [
    "Add selected to guaranteed items",
    "Añadir la selección a los objetos garantizados",
    "Ajouter la sélection aux objets garantis",
    "Adicionar a seleção aos itens garantidos",
    "Auswahl zu den garantierten Gegenständen hinzufügen",
    "Selectie aan de gegarandeerde voorwerpen toevoegen",
  ],
  createFolder: [
    "Create folder",
    "Crear carpeta",
    "Créer un dossier",
    "Criar pasta",
    "Ordner erstellen",
    "Map maken",
  ],
  moveFolder: [
    "Move selected to folder",
    "Mover la selección a la carpeta",
    "Déplacer la sélection vers le dossier",
    "Mover a seleção para a pasta",
    "Auswahl in den Ordner verschieben",
    "Selectie naar map verplaatsen",
  ],
  folder: [
    "Folder path",
    "Ruta de la carpeta",
    "Chemin du dossier",
    "Caminho da pasta",
    "Ordnerpfad",
    "Mappad",
  ],
  count: [
    "Random delivery size",
    "Tamaño de la entrega aleatoria",
    "Taille de la livraison aléatoire",
    "Tamanho da entrega aleatória",
    "Größe der zufälligen Lieferung",
    "Grootte van de willekeurige levering",
  ],
  all: [
    "Send all selected items · password above 70",
    "Enviar todos los objetos seleccionados · contraseña a partir de 71",
    "Envoyer tous les objets sélectionnés · mot de passe au-delà de 70",
    "Enviar todos os itens selecionados · senha acima de 70",
    "Alle ausgewählten Gegenstände senden · Passwort ab 71",
    "Alle geselecteerde voorwerpen sturen · wachtwoord boven 70",
  ],
  random: [
    "Guaranteed items + random fill",
    "Objetos garantizados + relleno aleatorio",
    "Objets garantis + complément aléatoire",
    "Itens garantidos + complemento aleatório",
    "Garantierte Gegenstände + zufällige Auffüllung",
    "Gegarandeerde voorwerpen + willekeurige aanvulling",
  ],
  level: ["Max level"],
  spec: ["Max specialization rank"],
  sdu: ["Max SDUs · 3,225"],
  cash: ["Max cash"],
  eridium: ["Max Eridium"],
  keys: ["Max vault card keys · cards 1–5"],
  challenges: ["Complete non-UVHM challenges"],
  uvhm: ["UVHM 1–7"],
  cosmetics: [
    "Cosmetics + vehicle unlocks",
    "Aspectos + vehículos desbloqueados",
    "Cosmétiques + véhicules débloqués",
    "Cosméticos + veículos liberados",
    "Kosmetik + Fahrzeuge freischalten",
    "Cosmetica + voertuigen ontgrendelen",
  ],
  loot: [
    "Send selected loot",
    "Enviar el botín seleccionado",
    "Envoyer le butin sélectionné",
    "Enviar o saque selecionado",
    "Ausgewählte Beute senden",
    "Geselecteerde loot sturen",
  ],
  auto_accept: [
    "Auto-accept SHiFT friends",
    "Aceptar automáticamente a los amigos de SHiFT",
    "Accepter automatiquement les amis SHiFT",
    "Aceitar amigos do SHiFT automaticamente",
    "SHiFT-Freunde automatisch annehmen",
    "SHiFT-vrienden automatisch accepteren",
  ],
  auto_kick: [
    "Kick after everyone on the connection finishes",
    "Expulsar cuando terminen todos los de la conexión",
    "Exclure quand tous les joueurs de la connexion ont terminé",
    "Expulsar quando todos na conexão terminarem",
    "Kicken, sobald alle in der Verbindung fertig sind",
    "Verwijderen zodra iedereen op de verbinding klaar is",
  ],
  cleanup_rewards: [
    "Clean reward loot and return originals",
    "Limpiar el botín de recompensa y devolver los originales",
    "Nettoyer le butin de récompense et rendre les originaux",
    "Limpar o saque de recompensa e devolver os originais",
    "Belohnungsbeute aufräumen und Originale zurückgeben",
    "Beloningsloot opruimen en originelen teruggeven",
  ],
  counts: [
    "Guest joins: {session} this session · {lifetime} lifetime",
    "Entradas de invitados: {session} en esta sesión · {lifetime} en total",
    "Arrivées d’invités\u00a0: {session} pendant cette session · {lifetime} au total",
    "Entradas de convidados: {session} nesta sessão · {lifetime} no total",
    "Beitritte von Gästen: {session} in dieser Sitzung · {lifetime} insgesamt",
    "Deelnames van gasten: {session} deze sessie · {lifetime} in totaal",
  ],
  unavailable: [
    "unavailable",
    "no disponible",
    "indisponible",
    "indisponível",
    "nicht verfügbar",
    "niet beschikbaar",
  ],
};

/** Where the catalog speaks as the game does, it knows better; the slang is in the catalog alone. */
export function completeRows(): void {
  const reviewed = new Set(ZorvReviewedLanguageKeys);
  for (const row of Object.values(rows)) {
    const [english = ""] = row;
    const entry = ZorvLanguageCatalog[english];
    for (const [position, locale] of locales.entries()) {
      if (locale === "en") continue;
      const text = entry?.[locale];
      if (locale === "en-AU") row[position] = text || english;
      else if (text && reviewed.has(english)) row[position] = text;
    }
  }
}

/** The row of each element, by its id. */
const ids: Readonly<Record<string, string>> = {
  afkStart: "start",
  afkMobileStart: "start",
  afkStop: "stop",
  afkMobileStop: "stop",
  afkShiftOpen: "openShift",
  afkShiftClose: "closeShift",
  afkCloseShift: "restore",
  walkthroughHeaderBtn: "walkthroughs",
  afkWalkthroughBtn: "afkWalkthrough",
  afkPull: "pull",
  afkLoadBookmarks: "refresh",
  afkAddBookmarks: "addPool",
  afkAddGuaranteedBookmarks: "addFixed",
  bookmarkCreateFolderBtn: "createFolder",
  bookmarkMoveFolderBtn: "moveFolder",
};

/** The same for fields, whose labels show it. */
const fields: Readonly<Record<string, string>> = {
  afkAutoAccept: "auto_accept",
  afkAutoKick: "auto_kick",
  afkCleanupRewards: "cleanup_rewards",
  afkCount: "count",
  afkRandomCount: "count",
};

export function bindKeyedLabels(): void {
  for (const [id, key] of Object.entries(ids)) bind(document.getElementById(id), key);
  for (const box of document.querySelectorAll<HTMLElement>("[data-afk-boost], [data-afk]")) {
    const key = box.dataset.afkBoost || box.dataset.afk || "";
    labelText(box.closest("label"), box.closest(".afk-amount") ? `${key}_amount` : key);
  }
  for (const [id, key] of Object.entries(fields)) {
    labelText(document.getElementById(id)?.closest("label"), key);
  }
  for (const label of document.querySelectorAll(
    'label:is([for="bookmarkGroup"], [for="bookmarkFolderPath"])',
  )) {
    labelText(label, "folder");
  }
  for (const option of document.querySelectorAll<HTMLOptionElement>(":is(#afkMode, #afkLootMode) option")) {
    bind(option, option.value === "all" ? "all" : "random");
  }
}

const bind = (element: Element | null, key: string): void => element?.setAttribute("data-i18n", key);

/** Binds a label's words alone: the control inside it stays. */
function labelText(label: Element | null | undefined, key: string): void {
  for (const node of [...(label?.childNodes ?? [])]) {
    if (!(node instanceof Text) || !node.data.trim()) continue;
    const words = document.createElement("span");
    bind(words, key);
    node.replaceWith(words);
  }
}
